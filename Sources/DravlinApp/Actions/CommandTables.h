#pragma once

#include "Actions/LauncherContext.h"
#include "Launcher/CommandRequest.h"

// Something that the launcher can do, and the row that it lists for it.
struct CommandEntry {
    struct Action {
        QUtf8StringView id, title;
        QUtf8StringView keys = {}; // where the guide of keys names none
    };

    QString id; // one that ends in a dot stands for all that begin so and have no entry of their own
    void (*run)(LauncherContext&, const CommandRequest&);

    QUtf8StringView title = {}; // without one it has no row: keys, buttons or the tray run it
    QUtf8StringView subtitle = {};
    QUtf8StringView symbol = {}; // of Look/Style/Symbols.h
    QUtf8StringView keywords = {}; // separated by commas, and so are the aliases
    QUtf8StringView aliases = {}; // typed in full, they find it as its title does
    Action action = {"run", "Run"};
    CommandPermission permission = CommandPermission::none;
};
using CommandTable = QList<CommandEntry>;

// The families of commands. Each table stands in the file of its name, beside what its commands do.

CommandTable launcherCommands();
CommandTable aiCommands();
CommandTable agendaCommands();
CommandTable updateCommands();
CommandTable workflowCommands();
CommandTable noteCommands();
CommandTable userDataCommands();
CommandTable productivityCommands();
CommandTable productivityArchiveCommands();
CommandTable systemCommands();
CommandTable windowCommands();
CommandTable extensionCommands();
CommandTable quitCommand();

// In the order in which the launcher lists them.
inline constexpr CommandTable (*commandTables[])() = {
    launcherCommands,
    aiCommands,
    agendaCommands,
    updateCommands,
    workflowCommands,
    noteCommands,
    userDataCommands,
    productivityCommands,
    productivityArchiveCommands,
    systemCommands,
    windowCommands,
    extensionCommands,
    quitCommand,
};
