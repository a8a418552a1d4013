#include "Rows/RowKinds.h"

#include "Actions/CommandDispatch.h"
#include "Desktop/DesktopWords.h"

using namespace Qt::StringLiterals;

LauncherRow RowKinds::row(const CommandRequest& request, LauncherMarks, Date)
{
    const CommandDescriptor& command = request.command;
    return {
        .symbol = command.iconName,
        .title = desktopWords(command.title),
        .subtitle = desktopWords(command.subtitle.value_or(QString())),
        .kind = u"Command"_s,
        .actionSymbol = u"return"_s,
        .hint = u"Runs this Dravlin action"_s,
    };
}

LauncherMenu RowKinds::menu(const CommandRequest&, LauncherMarks) { return {{LauncherMenuEntry::primary(u"Run"_s)}}; }

void RowKinds::perform(LauncherAction action, const CommandRequest& request, LauncherContext& launcher)
{
    if (action == LauncherAction::primary)
        performCommand(launcher, request);
}
