#include "Actions/CommandDispatch.h"

#include "Actions/CommandTables.h"
#include "Commands/CommandRegistry.h"

using namespace Qt::StringLiterals;

void performCommand(LauncherContext& launcher, const CommandRequest& request)
{
    const QString& id = request.command.id.rawValue;
    const auto refuse = [](LauncherContext& unable, const CommandRequest&) {
        unable.errand().tell(u"This action is not available yet."_s);
    };
    CommandEntry closest = {{}, refuse};
    for (const auto table : commandTables) {
        for (const CommandEntry& entry : table()) {
            const bool fits = entry.id.endsWith(u'.') ? id.startsWith(entry.id) : id == entry.id;
            if (fits && entry.id.size() > closest.id.size())
                closest = entry;
        }
    }
    closest.run(launcher, request);
}

void performCommand(LauncherContext& launcher, const CommandID& command)
{
    CommandRequest request{launcher.services().commands->descriptor(command).value_or(CommandDescriptor())};
    request.command.id = command;
    performCommand(launcher, request);
}
