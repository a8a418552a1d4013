#include "Actions/FileSearchCommands.h"

#include "Actions/Attempt.h"
#include "Actions/CommandTables.h"
#include "Editors/SearchFolderDialog.h"
#include "FileSearch/FileSearchProvider.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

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
    const auto rebuild = [provider = model.services().fileSearchProvider](
                             std::stop_token) { provider->rebuildIndex(); };
    const auto report = [&model](std::future<void>) { model.refreshAndSay(u"File index refreshed"_s); };
    Background::run(&model, Background::Kind::longWait, rebuild, report).letFinish();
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
