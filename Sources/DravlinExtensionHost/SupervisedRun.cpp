#include "SupervisedRun.h"

#include "IsolatedRunner.h"
#include "Processes/Streams.h"
#include "RuntimeTarget.h"

#include <QDeadlineTimer>

#include <csignal>
#include <poll.h>
#include <sys/wait.h>

using namespace std::chrono_literals;

namespace {

constexpr auto timeToEnd = 200ms;
constexpr auto timeForLastOutput = 50ms;

}

SupervisedRun::SupervisedRun(const QString& hostPath, const ExtensionHostRequest& request)
    : m_timeout(request.timeoutMilliseconds), m_output{request.maxOutputBytes}, m_errors{std::min<qsizetype>(
                                                                                    request.maxOutputBytes,
                                                                                    maximumErrorBytes)},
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
    if (isTimedOut) {
        m_processes.signalAll(SIGTERM);
        if (!collectOutput(Until::programEnds, timeToEnd))
            m_processes.signalAll(SIGKILL);
    }
    m_processes.signalAll(SIGTERM); // whatever it left running
    collectOutput(Until::outputEnds, timeForLastOutput);
    const std::optional<int> status = m_processes.end();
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
        pollfd watched[] = {
            {ended, POLLIN, 0}, {m_output.pipe.reading.get(), POLLIN, 0}, {m_errors.pipe.reading.get(), POLLIN, 0}};
        if (until == Until::outputEnds && m_output.isClosed() && m_errors.isClosed())
            return true;
        ::poll(watched, std::size(watched), int(deadline.remainingTime()));
        m_output.drain(watched[1].revents);
        m_errors.drain(watched[2].revents);
        if (watched[0].revents)
            return true;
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
