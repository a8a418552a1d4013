#pragma once

#include "Actions/LauncherContext.h"

struct CommandEntry {
    QString id; // one that ends in a dot stands for all that begin so and have no entry of their own
    void (*run)(LauncherContext&, const CommandRequest&);
};
using CommandTable = QList<CommandEntry>;

// The families of commands. Each table stands in the file of its name, beside what its commands do.

CommandTable agendaCommands();
CommandTable aiCommands();
CommandTable archiveCommands();
CommandTable extensionCommands();
CommandTable fileSearchCommands();
CommandTable launcherCommands();
CommandTable noteCommands();
CommandTable productivityCommands();
CommandTable settingsCommands();
CommandTable systemCommands();
CommandTable updateCommands();
CommandTable windowCommands();
CommandTable workflowCommands();

inline constexpr CommandTable (*commandTables[])() = {
    agendaCommands,
    aiCommands,
    archiveCommands,
    extensionCommands,
    fileSearchCommands,
    launcherCommands,
    noteCommands,
    productivityCommands,
    settingsCommands,
    systemCommands,
    updateCommands,
    windowCommands,
    workflowCommands,
};
