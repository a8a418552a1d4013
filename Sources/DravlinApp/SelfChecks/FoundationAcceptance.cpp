#include "SelfChecks/Modes.h"

#include "Commands/BuiltinCommands.h"
#include "Diagnostics/FoundationDiagnostics.h"

using namespace Qt::StringLiterals;

namespace {

enum class FoundationAcceptanceError { unexpectedCommandCount };

QString run()
{
    const FoundationHealthReport report = FoundationDiagnostics::healthReport(int(BuiltinCommands::prototype().size()));
    require(report.commandCount == 58, FoundationAcceptanceError::unexpectedCommandCount, {report.commandCount});
    return u"%1 built-in commands."_s.arg(report.commandCount);
}

}

// A quick look at whether this build is whole: its toolkit starts, and all of its commands are there.
const SelfCheckMode foundationAcceptance{
    .title = "Dravlin acceptance smoke"_L1, .run = run, .application = SelfCheckMode::Application::withWindows};
