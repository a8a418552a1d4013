#include "Actions/CommandTables.h"

#include "Editors/SearchFolderDialog.h"
#include "Launcher/SearchFolders.h"

using namespace Qt::StringLiterals;

namespace {

void chooseFileSearchLocation(LauncherContext& launcher, const CommandRequest&)
{
    UnifiedLauncherModel& model = launcher.model();
    SearchFolderDialog::open(&launcher.window(),
        u"Choose a folder or volume Dravlin may index for fast deep file search."_s,
        [&model](const QStringList& folders) { addFileSearchRoots(model, folders); });
}

}

CommandTable fileSearchCommands()
{
    return {
        {"launcher.add-search-folder"_L1, chooseFileSearchLocation},
        {"launcher.refresh-file-index"_L1, [](auto& launcher, auto&) { refreshFileIndex(launcher.model()); }},
    };
}
