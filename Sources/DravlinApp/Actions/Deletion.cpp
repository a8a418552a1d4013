#include "Actions/Deletion.h"

#include "Look/Alert.h"
#include "Workspace/WorkspacePreferences.h"

using namespace Qt::StringLiterals;

void confirmDeletion(
    LauncherContext& launcher, const QString& title, const QString& consequence, const std::function<void()>& remove)
{
    if (!launcher.model().workspacePreferences().confirmDestructiveActions)
        return remove();
    Alert::open(
        &launcher.window(), {.title = title, .text = consequence, .buttons = {{u"Delete"_s, remove}, {u"Cancel"_s}}});
}

void confirmRecordDeletion(LauncherContext& launcher, const QString& title, const QString& name,
    const RecordChange& deletion, const QString& advice)
{
    confirmDeletion(launcher, title, u"“%1” will be removed from Dravlin."_s.arg(name) + advice,
        [&launcher, deletion] { changeRecord(launcher.model(), deletion); });
}
