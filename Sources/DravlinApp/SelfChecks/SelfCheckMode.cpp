#include "SelfChecks/SelfCheckMode.h"

#include "Base/Overloaded.h"
#include "SelfChecks/Fixtures.h"

#include <QApplication>

#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

// Qt, GLib, D-Bus and child programs each have their own way to print warnings. So the stream itself leads nowhere from
// now on, and only the descriptor that is returned still reaches the caller.
int reserve(int stream)
{
    const int reserved = ::fcntl(stream, F_DUPFD_CLOEXEC, STDERR_FILENO + 1);
    const int nowhere = ::open("/dev/null", O_WRONLY);
    if (nowhere != stream) {
        ::dup2(nowhere, stream);
        ::close(nowhere);
    }
    return reserved;
}

void makeApplication(SelfCheckMode::Application kind)
{
    static char name[] = "Dravlin", option[] = "-platform", platforms[] = "xcb;offscreen";
    static char* arguments[] = {name, option, platforms, nullptr};
    static int argumentCount = 3;
    // It stays to the end: taking it down would wait for work that nobody wants any more.
    if (kind == SelfCheckMode::Application::withWindows)
        new QApplication(argumentCount, arguments);
    else
        new QCoreApplication(argumentCount, arguments);
}

[[noreturn]] void endWith(QString line, int descriptor, int status)
{
    line.replace(u'\n', u' ').replace(u'\r', u' '); // names and errors from outside may hold them
    std::signal(SIGPIPE, SIG_IGN);
    ::dprintf(descriptor, "%s\n", qUtf8Printable(line));
    ::_exit(status); // exit() would destroy what threads that still run are using
}

}

QString FailureEnding::named(const std::exception& error) { return ": "_L1 + errorName(error); }

QString FailureEnding::fixed(const std::exception&) { return u"."_s; }

void runSelfCheck(const SelfCheckMode& mode, const QString& argument)
{
    const int output = reserve(STDOUT_FILENO);
    const int errors = reserve(STDERR_FILENO);
    cleanUpOnTermination();
    makeApplication(mode.application);
    try {
        const QString findings = std::visit(Overloaded{[](SelfCheckMode::Run run) { return run(); },
                                                [&](SelfCheckMode::RunWithArgument run) { return run(argument); }},
            mode.run);
        endWith(mode.title + " passed: "_L1 + findings, output, EXIT_SUCCESS);
    } catch (const std::exception& error) {
        endWith(mode.title + " failed"_L1 + mode.failureEnding(error), errors, EXIT_FAILURE);
    }
}
