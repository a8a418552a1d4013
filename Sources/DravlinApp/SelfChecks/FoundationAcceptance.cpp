#include "SelfChecks/Modes.h"

#include "Actions/BuiltinCommands.h"
#include "Commands/CommandRegistry.h"
#include "Diagnostics/FoundationDiagnostics.h"

using namespace Qt::StringLiterals;

namespace {

enum class FoundationAcceptanceError { unexpectedCommandCount };

QString run()
{
    const QList<CommandDescriptor>& commands = BuiltinCommands::prototype();
    const CommandRegistry registry(commands); // which has each identifier once
    const FoundationHealthReport report = FoundationDiagnostics::healthReport(int(registry.inOrder().size()));
    require(report.commandCount > 0 && report.commandCount == commands.size(),
        FoundationAcceptanceError::unexpectedCommandCount, {report.commandCount});
    return u"%1 built-in commands."_s.arg(report.commandCount);
}

}

// A quick look at whether this build is whole: its toolkit starts, and all of its commands are there.
const SelfCheckMode foundationAcceptance{
    .title = "Dravlin acceptance smoke"_L1, .run = run, .application = SelfCheckMode::Application::withWindows};
