#include "Rows/RowKinds.h"

#include "Actions/BuiltinCommands.h"
#include "Actions/CommandDispatch.h"
#include "Desktop/DesktopWords.h"

using namespace Qt::StringLiterals;

namespace {

// These five have one icon name between them.
constexpr std::pair<QLatin1StringView, QLatin1StringView> thirds[] = {
    {"window.left-third"_L1, "rectangle.leftthird.inset.filled"_L1},
    {"window.center-third"_L1, "rectangle.centerthird.inset.filled"_L1},
    {"window.right-third"_L1, "rectangle.rightthird.inset.filled"_L1},
    {"window.left-two-thirds"_L1, "rectangle.lefttwothirds.inset.filled"_L1},
    {"window.right-two-thirds"_L1, "rectangle.righttwothirds.inset.filled"_L1},
};

QString symbolOf(const CommandDescriptor& command)
{
    for (const auto& [id, symbol] : thirds) {
        if (command.id.rawValue == id)
            return symbol;
    }
    return command.iconName;
}

}

LauncherRow RowKinds::row(const CommandRequest& request, LauncherMarks, Date)
{
    const CommandDescriptor& command = request.command;
    // Extensions and workflows have the words that their authors gave them.
    const QList<CommandDescriptor>& builtin = BuiltinCommands::prototype();
    const bool isOurs = std::ranges::find(builtin, command.id, &CommandDescriptor::id) != builtin.end();
    const auto shown = [isOurs](const QString& text) { return isOurs ? desktopWords(text) : text; };
    return {
        .symbol = symbolOf(command),
        .title = shown(command.title),
        .subtitle = shown(command.subtitle.value_or(QString())),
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
