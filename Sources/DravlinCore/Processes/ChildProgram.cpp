#include "Processes/ChildProgram.h"

#include "Processes/ProcessGroup.h"

#include <QDeadlineTimer>

#include <csignal>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/wait.h>

namespace {

QStringList commandLine(const ChildProgram& child) { return QStringList(child.program) + child.arguments; }

Descriptor newEvent()
{
    Descriptor event(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK));
    if (event.get() < 0)
        throw std::system_error(errno, std::generic_category());
    return event;
}

// We hold both ends of the pipes throughout. So a program that closes its input can't give us SIGPIPE, and one that
// closes its output can't keep poll() from sleeping. What counts is the program's end, not that of its output.
class Run {
public:
    explicit Run(const ChildProgram& child)
        : m_child(child), m_unsent(child.input),
          m_processes(commandLine(child), child.environment.toStringList(), m_input, m_output, m_errors)
    {
        ::fcntl(m_input.writing.get(), F_SETFL, O_NONBLOCK);
        if (child.timeLimit)
            m_deadline.setRemainingTime(*child.timeLimit, Qt::PreciseTimer);
    }

    ChildProgramResult finish(const std::stop_token& stop)
    {
        const auto wakeUp = [this] { ::eventfd_write(m_stopped.get(), 1); };
        const std::stop_callback onStop(stop, wakeUp), onAbandoned(m_child.abandoned, wakeUp);
        while (!waitForEndOrWork()) {
            eventfd_t stops = 0;
            ::eventfd_read(m_stopped.get(), &stops); // else poll() would never sleep again
            if (m_child.abandoned.stop_requested())
                throw Error(ChildProgramError::cancelled, {m_child.program});
            if (stop.stop_requested())
                giveUp(ChildProgramError::cancelled);
            if (m_deadline.hasExpired() && !giveUp(ChildProgramError::timedOut))
                break;
            sendInput();
            takeOutput();
        }
        if (const auto status = m_processes.end(); status && WIFEXITED(*status))
            m_result.exitCode = WEXITSTATUS(*status);
        takeOutput();
        if (m_failure)
            throw Error(*m_failure, {m_child.program});
        if (m_child.onLine)
            m_result.output.clear(); // half a line
        return std::move(m_result);
    }

private:
    // True when the program has ended.
    bool waitForEndOrWork() const
    {
        pollfd watched[] = {{m_processes.ended().get(), POLLIN, 0}, {m_stopped.get(), POLLIN, 0},
            {m_input.writing.get(), POLLOUT, 0}, {m_output.reading.get(), POLLIN, 0},
            {m_errors.reading.get(), POLLIN, 0}};
        return ::poll(watched, std::size(watched), int(m_deadline.remainingTime())) > 0 && watched[0].revents;
    }

    // False when it has been asked before. The first reason stays.
    bool giveUp(ChildProgramError reason)
    {
        if (m_failure)
            return false;
        m_failure = reason;
        m_processes.signalLeader(SIGTERM); // it knows best how to end those that it started
        m_deadline.setRemainingTime(m_child.timeToEnd, Qt::PreciseTimer);
        return true;
    }

    void sendInput()
    {
        if (!m_unsent.isEmpty()) {
            const qsizetype sent = ::write(m_input.writing.get(), m_unsent.data(), std::size_t(m_unsent.size()));
            m_unsent = m_unsent.sliced(std::max<qsizetype>(sent, 0));
        }
        if (m_unsent.isEmpty())
            m_input.writing = Descriptor();
    }

    void takeOutput()
    {
        m_result.errorOutput += m_errors.take().left(m_child.keptErrorBytes - m_result.errorOutput.size());
        const QByteArray printed = m_output.take(); // also in a flood: a program that is stuck writing can't end well
        if (m_isFlooded)
            return;
        m_result.output += printed;
        if (m_child.onLine)
            tellLines();
        m_isFlooded = m_result.output.size() > m_child.maximumOutputBytes;
        if (m_isFlooded)
            giveUp(ChildProgramError::outputTooLarge);
    }

    // A line that is too long stays.
    void tellLines()
    {
        QByteArray& untold = m_result.output;
        for (qsizetype length; (length = untold.indexOf('\n')) >= 0 && length <= m_child.maximumOutputBytes;) {
            m_child.onLine(untold.first(length));
            untold.remove(0, length + 1);
        }
    }

    const ChildProgram& m_child;
    Pipe m_input;
    const Pipe m_output;
    const Pipe m_errors;
    QByteArrayView m_unsent;
    const Descriptor m_stopped = newEvent();
    ProcessGroup m_processes;
    QDeadlineTimer m_deadline{QDeadlineTimer::Forever};
    bool m_isFlooded = false;
    std::optional<ChildProgramError> m_failure;
    ChildProgramResult m_result;
};

}

ChildProgramResult ChildProgram::run(std::stop_token stop) const
{
    if (stop.stop_requested())
        throw Error(ChildProgramError::cancelled, {program});
    std::optional<Run> started;
    try {
        started.emplace(*this);
    } catch (const std::system_error& error) {
        if (error.code() == std::errc::no_such_file_or_directory)
            throw Error(ChildProgramError::notFound, {program});
        throw Error(ChildProgramError::notStarted, {program, qt_error_string(error.code().value())});
    }
    return started->finish(stop);
}
