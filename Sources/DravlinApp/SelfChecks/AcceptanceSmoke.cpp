#include "SelfChecks/AcceptanceSmoke.h"

#include "Commands/BuiltinCommands.h"
#include "Commands/FoundationDiagnostics.h"

#include <cstdio>
#include <cstdlib>

int AcceptanceSmoke::run()
{
    constexpr int expectedCommands = 58;
    const FoundationHealthReport report = FoundationDiagnostics::healthReport(int(BuiltinCommands::prototype().size()));
    const bool isWhole = report.commandCount == expectedCommands;
    std::fprintf(isWhole ? stdout : stderr, "Dravlin acceptance %s: %d of %d commands\n", isWhole ? "passed" : "failed",
        report.commandCount, expectedCommands);
    return isWhole ? EXIT_SUCCESS : EXIT_FAILURE;
}
