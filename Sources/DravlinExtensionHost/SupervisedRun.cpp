#include "SupervisedRun.h"

#include "IsolatedRunner.h"
#include "Processes/Streams.h"
#include "RuntimeTarget.h"

#include <QDeadlineTimer>

#include <csignal>
#include <poll.h>
#include <sys/signalfd.h>
#include <sys/wait.h>

using namespace std::chrono_literals;

namespace {

constexpr auto timeToEnd = 200ms;
constexpr auto timeForLastOutput = 50ms;

const sigset_t termination = [] {
    sigset_t signals;
    ::sigemptyset(&signals);
    ::sigaddset(&signals, SIGTERM);
    return signals;
}();

// Readable once we are asked to end, as when Dravlin quits. We do so when the program has, and it may tidy up.
Descriptor heldBackTermination()
{
    ::sigprocmask(SIG_BLOCK, &termination, nullptr);
    return Descriptor(::signalfd(-1, &termination, SFD_CLOEXEC));
}

}

SupervisedRun::SupervisedRun(const QString& hostPath, const ExtensionHostRequest& request)
    : m_timeout(request.timeoutMilliseconds), m_output{request.maxOutputBytes}, m_errors{std::min<qsizetype>(
                                                                                    request.maxOutputBytes,
                                                                                    maximumErrorBytes)},
      m_termination(heldBackTermination()),
      m_processes({hostPath, isolatedRunnerFlag}, fixedEnvironment(request), m_input, m_output.pipe, m_errors.pipe)
{
    for (Descriptor* runnersEnd : {&m_input.reading, &m_output.pipe.writing, &m_errors.pipe.writing})
        *runnersEnd = Descriptor();
}

bool SupervisedRun::deliver(const QByteArray& encodedRequest)
{
    const Descriptor input = std::move(m_input.writing);
    return writeAll(encodedRequest, input.get());
}

RunOutcome SupervisedRun::finish()
{
    const bool isTimedOut = !collectOutput(Until::programEnds, m_timeout);
    m_termination = Descriptor();
    if (isTimedOut) {
        m_processes.signalAll(SIGTERM);
        if (!collectOutput(Until::programEnds, timeToEnd))
            m_processes.signalAll(SIGKILL);
    }
    m_processes.signalAll(SIGTERM); // whatever it left running
    collectOutput(Until::outputEnds, timeForLastOutput);
    const std::optional<int> status = m_processes.end();
    ::sigprocmask(SIG_UNBLOCK, &termination, nullptr); // goes no further if we were asked to end
    m_output.drain(POLLIN);
    m_errors.drain(POLLIN);

    std::optional<int> exitCode;
    if (status)
        exitCode = WIFSIGNALED(*status) ? 128 + WTERMSIG(*status) : WEXITSTATUS(*status);
    return {exitCode, isTimedOut, m_output.data, m_errors.data, m_output.isTruncated || m_errors.isTruncated};
}

bool SupervisedRun::collectOutput(Until until, std::chrono::milliseconds time)
{
    const QDeadlineTimer deadline(time, Qt::PreciseTimer);
    const int ended = until == Until::programEnds ? m_processes.ended().get() : -1;
    do {
        pollfd watched[] = {{ended, POLLIN, 0}, {m_output.pipe.reading.get(), POLLIN, 0},
            {m_errors.pipe.reading.get(), POLLIN, 0}, {m_termination.get(), POLLIN, 0}};
        if (until == Until::outputEnds && m_output.isClosed() && m_errors.isClosed())
            return true;
        ::poll(watched, std::size(watched), int(deadline.remainingTime()));
        m_output.drain(watched[1].revents);
        m_errors.drain(watched[2].revents);
        if (watched[0].revents)
            return true;
        if (watched[3].revents)
            return false;
    } while (!deadline.hasExpired());
    return false;
}

void SupervisedRun::BoundedOutputBuffer::drain(short events)
{
    if (!events || isClosed())
        return;
    const QByteArray bytes = pipe.take();
    const qsizetype room = limit - data.size();
    data += bytes.left(room);
    isTruncated |= bytes.size() > room;
    if (bytes.isEmpty()) // all writers have gone, and poll() would never sleep on it again
        pipe.reading = Descriptor();
}
