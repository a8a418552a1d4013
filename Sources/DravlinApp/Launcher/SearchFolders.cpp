#include "Launcher/SearchFolders.h"

#include "FileSearch/FileSearchProvider.h"
#include "Search/Paths.h"
#include "System/MountedDisks.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// The index passes in silence over a folder that is gone, locked or out of reach, as on a disk that isn't plugged in.
QString reportOnIndexOf(const QList<FileSearchLocation>& locations)
{
    if (locations.isEmpty())
        return u"There is no search location to index yet."_s;
    MountedDisks disks;
    QStringList unread;
    for (const FileSearchLocation& location : locations) {
        const QFileInfo folder(location.path);
        if (!disks.answersAt(location.path) || !folder.isDir() || !folder.isReadable())
            unread.append(homeRelativePath(location.path));
    }
    if (unread.isEmpty())
        return u"File index refreshed"_s;
    return (unread.size() == locations.size() ? "Could not read "_L1 : "File index refreshed, but could not read "_L1)
        + unread.join(", "_L1) + u'.';
}

struct Work {
    QString meanwhile;
    std::function<QString()> run; // in the background; gives the outcome
    QString failure; // the outcome when it throws
    void (*show)(UnifiedLauncherModel& model) = [](UnifiedLauncherModel& model) { model.refresh(); };
};

void perform(UnifiedLauncherModel& model, const Work& work, const SearchFolderAnswer& answer)
{
    model.setStatusMessage(work.meanwhile);
    const auto run = [run = work.run](std::stop_token) { return run(); };
    const auto report = [&model, answer, work, typed = model.query()](std::future<QString> future) {
        QString outcome = work.failure;
        try {
            outcome = future.get();
            if (model.query() == typed)
                work.show(model);
            else // the user has gone on meanwhile
                model.refresh();
        } catch (const std::exception& error) {
            qWarning("A search location wasn't changed: %s", error.what());
        }
        model.setStatusMessage(outcome);
        Q_EMIT model.searchFoldersChanged();
        if (answer)
            answer(outcome);
    };
    Background::run(&model, Background::Kind::longWait, run, report).letFinish();
}

}

void addFileSearchRoots(UnifiedLauncherModel& model, const QStringList& folders, const SearchFolderAnswer& answer)
{
    QStringList names;
    for (const QString& folder : folders)
        names.append(QFileInfo(folder).fileName());

    const auto add = [folders, provider = model.services().fileSearchProvider] {
        FileSearchLocationStore store;
        const auto added =
            std::count_if(folders.begin(), folders.end(), [&](const QString& folder) { return store.add(folder); });
        if (added == 0) {
            return folders.size() > 1 ? u"Those search locations are already available"_s
                                      : u"That search location is already available"_s;
        }
        provider->rebuildIndex(Background::quitting());
        return u"Search location added"_s;
    };
    const auto showFiles = [](UnifiedLauncherModel& shown) { shown.setScopePrefix(u"file: "_s); };
    perform(model,
        {"Indexing "_L1 + names.join(", "_L1) + u'…', add, u"The search location could not be added."_s, showFiles},
        answer);
}

void removeFileSearchRoot(UnifiedLauncherModel& model, const QString& folder, const SearchFolderAnswer& answer)
{
    const auto remove = [folder, provider = model.services().fileSearchProvider] {
        if (!FileSearchLocationStore().remove(folder))
            return u"Automatic search locations can’t be removed"_s;
        provider->rebuildIndex(Background::quitting());
        return u"Search location removed"_s;
    };
    perform(model, {u"Removing search location…"_s, remove, u"The search location could not be removed."_s}, answer);
}

void refreshFileIndex(UnifiedLauncherModel& model, const SearchFolderAnswer& answer)
{
    const auto rebuild = [provider = model.services().fileSearchProvider] {
        provider->rebuildIndex(Background::quitting());
        return reportOnIndexOf(provider->searchLocations());
    };
    perform(model, {u"Refreshing file index…"_s, rebuild, u"The file index could not be refreshed."_s}, answer);
}
