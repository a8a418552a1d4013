#include "IsolatedRunner.h"

#include "Processes/Streams.h"
#include "Processes/SystemTexts.h"
#include "RuntimeTarget.h"

#include <csignal>
#include <unistd.h>

namespace {

constexpr int refused = 125;
constexpr int notExecuted = 126;

[[noreturn]] void endWith(int status, const char* line)
{
    writeAll(line, STDERR_FILENO);
    ::_exit(status);
}

}

void isolatedRunnerMain()
{
    const auto request = decodedRequest(readInput(ExtensionHostRequest::maximumBytes).value_or(QByteArray()));
    const auto target = request ? validatedTarget(*request) : std::nullopt;
    if (!target)
        endWith(refused, "Invalid isolated runner request.\n");

    std::signal(SIGPIPE, SIG_DFL); // the program would inherit that we ignore it
    if (::setpgid(0, 0) != 0)
        endWith(refused, "Unable to establish isolated process group.\n");
    if (::chdir(QFile::encodeName(target->root).constData()) != 0)
        endWith(notExecuted, "Unable to enter extension working directory.\n");
    try {
        const SystemTexts arguments(QStringList(target->executable) + programArguments(*request));
        const SystemTexts environment(fixedEnvironment(*request));
        ::execve(arguments.get()[0], arguments.get(), environment.get());
    } catch (const std::exception&) {
        endWith(notExecuted, "Unable to allocate extension process arguments.\n");
    }
    endWith(notExecuted, "Extension executable could not be launched.\n");
}
