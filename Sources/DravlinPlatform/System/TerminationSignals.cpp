#include "System/TerminationSignals.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <fcntl.h>
#include <unistd.h>

namespace {

int wakeUpPipe[2];

// Hardly anything may be called from a signal handler. Writing into a pipe may.
void wakeUp(int)
{
    const int error = errno;
    [[maybe_unused]] const auto written = ::write(wakeUpPipe[1], "", 1);
    errno = error;
}

}

void quitOnTerminationSignals()
{
    if (::pipe2(wakeUpPipe, O_CLOEXEC | O_NONBLOCK) != 0)
        qFatal("There is no pipe for termination signals");
    const auto* notifier = new QSocketNotifier(wakeUpPipe[0], QSocketNotifier::Read, QCoreApplication::instance());
    QObject::connect(notifier, &QSocketNotifier::activated, QCoreApplication::instance(), &QCoreApplication::quit);

    struct sigaction action = {};
    action.sa_handler = wakeUp;
    action.sa_flags = SA_RESTART;
    for (const int signal : {SIGTERM, SIGINT, SIGHUP})
        ::sigaction(signal, &action, nullptr);
}
