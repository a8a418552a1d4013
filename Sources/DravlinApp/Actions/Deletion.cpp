#include "Actions/Deletion.h"

#include "Look/Alert.h"

using namespace Qt::StringLiterals;

void confirmDeletion(
    LauncherContext& launcher, const QString& title, const QString& consequence, const std::function<void()>& remove)
{
    if (!launcher.model().workspacePreferences().confirmDestructiveActions)
        return remove();
    Alert::open(
        &launcher.window(), {.title = title, .text = consequence, .buttons = {{u"Delete"_s, remove}, {u"Cancel"_s}}});
}
