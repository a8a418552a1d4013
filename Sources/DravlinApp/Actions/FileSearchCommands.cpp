#include "Actions/FileSearchCommands.h"

#include "Actions/Attempt.h"
#include "Actions/CommandTables.h"
#include "Editors/SearchFolderDialog.h"
#include "FileSearch/FileSearchProvider.h"
#include "Search/Paths.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// The index passes in silence over a folder that is gone or locked, as on a disk that isn't plugged in.
QString reportOnIndexOf(const QList<FileSearchLocation>& locations)
{
    if (locations.isEmpty())
        return u"There is no search location to index yet."_s;
    QStringList unread;
    for (const FileSearchLocation& location : locations) {
        if (const QFileInfo folder(location.path); !folder.isDir() || !folder.isReadable())
            unread.append(homeRelativePath(location.path));
    }
    if (unread.isEmpty())
        return u"File index refreshed"_s;
    return (unread.size() == locations.size() ? "Could not read "_L1 : "File index refreshed, but could not read "_L1)
        + unread.join(", "_L1) + u'.';
}

}

void addFileSearchRoots(UnifiedLauncherModel& model, const QStringList& folders)
{
    QStringList names;
    for (const QString& folder : folders)
        names.append(QFileInfo(folder).fileName());
    model.setStatusMessage("Indexing "_L1 + names.join(", "_L1) + u'…');

    const auto add = [folders, provider = model.services().fileSearchProvider] {
        FileSearchLocationStore store;
        const auto added =
            std::count_if(folders.begin(), folders.end(), [&](const QString& folder) { return store.add(folder); });
        if (added > 0)
            provider->rebuildIndex();
        return added > 0;
    };
    const auto report = [&model, folders, typed = model.query()](bool isAdded) {
        if (model.query() == typed)
            model.setScopePrefix(u"file: "_s);
        else // the user has gone on meanwhile
            model.refresh();
        model.setStatusMessage(isAdded ? u"Search location added"_s
                : folders.size() > 1   ? u"Those search locations are already available"_s
                                       : u"That search location is already available"_s);
    };
    attempt(model, u"The search location could not be added."_s, add, report);
}

void refreshFileIndex(UnifiedLauncherModel& model)
{
    model.setStatusMessage(u"Refreshing file index…"_s);
    const auto rebuild = [provider = model.services().fileSearchProvider] {
        provider->rebuildIndex();
        return reportOnIndexOf(provider->searchLocations());
    };
    attempt(model, u"The file index could not be refreshed."_s, rebuild,
        [&model](const QString& report) { model.refreshAndSay(report); });
}

namespace {

void chooseFileSearchLocation(LauncherContext& launcher, const CommandRequest&)
{
    auto* const dialog = new SearchFolderDialog(&launcher.window());
    UnifiedLauncherModel& model = launcher.model();
    QObject::connect(
        dialog, &QDialog::accepted, &model, [&model, dialog] { addFileSearchRoots(model, dialog->selectedFiles()); });
    dialog->open();
}

}

CommandTable fileSearchCommands()
{
    return {
        {"launcher.add-search-folder"_L1, chooseFileSearchLocation},
        {"launcher.refresh-file-index"_L1, [](auto& launcher, auto&) { refreshFileIndex(launcher.model()); }},
    };
}
