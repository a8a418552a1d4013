#include "Launcher/SearchFolders.h"

#include "Base/Reason.h"
#include "FileSearch/FileSearchProvider.h"
#include "Launcher/Errand.h"
#include "Launcher/MissingFiles.h"
#include "Search/Paths.h"
#include "System/MountedDisks.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

const QString refreshed = u"File index refreshed"_s;

// The index passes in silence over a folder that is gone, locked or out of reach, as on a disk that isn't plugged in.
std::optional<QString> whatIsMissingFrom(const FileSearchProvider& provider)
{
    const QList<FileSearchLocation> locations = provider.searchLocations();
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
        return whyFilesAreMissing(provider.reach(), u"in Settings"_s);
    return (unread.size() == locations.size() ? u"Could not read "_s : refreshed + ", but could not read "_L1)
        + unread.join(", "_L1) + u'.';
}

struct Work {
    QString meanwhile;
    std::function<std::optional<QString>()> run; // in the background; gives what went otherwise, if anything
    QString success;
    QString failure; // when it throws
    std::optional<QString> scopePrefix = std::nullopt; // where the user then sees it
};

void perform(UnifiedLauncherModel& model, const Work& work, const SearchFolderAnswer& answer)
{
    const Errand errand(model);
    errand.mention(work.meanwhile);
    const auto run = [run = work.run](std::stop_token) { return run(); };
    const auto report = [&model, answer, work, errand](std::future<std::optional<QString>> future) {
        std::optional<QString> objection;
        try {
            objection = future.get();
            if (work.scopePrefix)
                errand.leadTo(*work.scopePrefix);
            else
                model.refresh();
        } catch (const std::exception& error) {
            qWarning("A search location wasn't changed: %s", error.what());
            objection = withReason(work.failure, error);
        }
        const QString outcome = objection.value_or(work.success);
        const bool isSeen = answer && answer(outcome);
        if (isSeen || !objection)
            errand.mention(outcome);
        else
            errand.tell(outcome);
        Q_EMIT model.searchFoldersChanged();
    };
    Background::run(&model, Background::Kind::longWait, run, report).letFinish();
}

}

void addFileSearchRoots(UnifiedLauncherModel& model, const QStringList& folders, const SearchFolderAnswer& answer)
{
    QStringList names;
    for (const QString& folder : folders)
        names.append(folderName(folder));

    const auto add = [folders, provider = model.services().fileSearchProvider]() -> std::optional<QString> {
        FileSearchLocationStore store;
        const auto added =
            std::count_if(folders.begin(), folders.end(), [&](const QString& folder) { return store.add(folder); });
        if (added == 0) {
            return folders.size() > 1 ? u"Those search locations are already available"_s
                                      : u"That search location is already available"_s;
        }
        provider->rebuildIndex(Background::quitting());
        return std::nullopt;
    };
    perform(model,
        {"Indexing "_L1 + names.join(", "_L1) + u'…', add, u"Search location added"_s,
            u"The search location could not be added."_s, u"file: "_s},
        answer);
}

void removeFileSearchRoot(UnifiedLauncherModel& model, const QString& folder, const SearchFolderAnswer& answer)
{
    const auto remove = [folder, provider = model.services().fileSearchProvider]() -> std::optional<QString> {
        if (!FileSearchLocationStore().remove(folder))
            return u"Automatic search locations can’t be removed"_s;
        provider->rebuildIndex(Background::quitting());
        return std::nullopt;
    };
    perform(model,
        {u"Removing search location…"_s, remove, u"Search location removed"_s,
            u"The search location could not be removed."_s},
        answer);
}

void refreshFileIndex(UnifiedLauncherModel& model, const SearchFolderAnswer& answer)
{
    const auto rebuild = [provider = model.services().fileSearchProvider] {
        provider->rebuildIndex(Background::quitting());
        return whatIsMissingFrom(*provider);
    };
    perform(
        model, {u"Refreshing file index…"_s, rebuild, refreshed, u"The file index could not be refreshed."_s}, answer);
}
