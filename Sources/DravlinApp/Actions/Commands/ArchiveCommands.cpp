#include "Actions/CommandTables.h"

#include "Editors/ArchiveTransfer.h"

using namespace Qt::StringLiterals;

namespace {

template <void (ArchiveTransfer::*start)() const>
void transfer(LauncherContext& launcher, const CommandRequest&)
{
    const auto say = std::bind_front(&Errand::tell, launcher.errand());
    (ArchiveTransfer{launcher.model(), launcher.window(), say}.*start)();
}

}

CommandTable userDataCommands()
{
    return {
        {"workspace.export"_L1, transfer<&ArchiveTransfer::exportUserData>, "Export Dravlin User Data",
            "Export Notes, Quicklinks, Snippets, window layouts, and preferences", "square.and.arrow.up",
            "export, backup, archive, notes, settings", "backup dravlin, export data", {"open", "Export"}},
        {"workspace.import"_L1, transfer<&ArchiveTransfer::importUserData>, "Import Dravlin User Data",
            "Preview and restore a checksummed Dravlin user-data archive", "square.and.arrow.down",
            "import, restore, archive, notes, settings", "restore dravlin, import data", {"open", "Import"}},
    };
}

CommandTable productivityArchiveCommands()
{
    return {
        {"productivity.import"_L1, transfer<&ArchiveTransfer::importProductivity>, "Import Productivity Data",
            "Validate and merge a Dravlin quicklinks/snippets archive", "square.and.arrow.down",
            "import, quicklinks, snippets, archive, backup", "import snippets, import links", {"open", "Import"}},
        {"productivity.export"_L1, transfer<&ArchiveTransfer::exportProductivity>, "Export Productivity Data",
            "Create a checksummed portable quicklinks/snippets archive", "square.and.arrow.up",
            "export, quicklinks, snippets, archive, backup", "export snippets, export links", {"open", "Export"}},
    };
}
