#include "System/ChildProgram.h"

#include "Base/Descriptor.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QScopeGuard>

#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>

namespace {

[[noreturn]] void failToStart(const ChildProgram& child, int error)
{
    if (error == ENOENT)
        throw Error(ChildProgramError::notFound, {child.program});
    throw Error(ChildProgramError::notStarted, {child.program, qt_error_string(error)});
}

Descriptor opened(const ChildProgram& child, int descriptor)
{
    if (descriptor < 0)
        failToStart(child, errno);
    return Descriptor(descriptor);
}

struct Pipe {
    explicit Pipe(const ChildProgram& child)
    {
        int ends[2];
        if (::pipe2(ends, O_CLOEXEC) != 0)
            failToStart(child, errno);
        reading = Descriptor(ends[0]);
        writing = Descriptor(ends[1]);
    }

    // What is in it now. That can't block, nor go on for ever while somebody keeps writing.
    QByteArray take() const
    {
        int count = 0;
        ::ioctl(reading.get(), FIONREAD, &count);
        QByteArray bytes(count, Qt::Uninitialized);
        if (count > 0)
            bytes.truncate(::read(reading.get(), bytes.data(), std::size_t(count)));
        return bytes;
    }

    Descriptor reading;
    Descriptor writing;
};

// Texts as the system takes arguments and variables.
class SystemTexts {
public:
    SystemTexts(const ChildProgram& child, const QStringList& texts)
    {
        for (const QString& text : texts) {
            if (text.contains(QChar::Null)) // it would arrive cut short
                failToStart(child, EINVAL);
            m_pointers.push_back(m_bytes.emplace_back(QFile::encodeName(text)).data());
        }
        m_pointers.push_back(nullptr);
    }

    char* const* get() const { return m_pointers.data(); }

private:
    QByteArrayList m_bytes;
    std::vector<char*> m_pointers;
};

// Whoever started Dravlin may have left SIGCHLD ignored, and then the system throws exit codes away.
void keepExitCodes()
{
    struct sigaction action = {};
    if (::sigaction(SIGCHLD, nullptr, &action) == 0 && action.sa_handler == SIG_IGN)
        ::signal(SIGCHLD, SIG_DFL);
}

pid_t spawn(const ChildProgram& child, const Pipe& input, const Pipe& output, const Pipe& errors)
{
    const SystemTexts arguments(child, QStringList(child.program) + child.arguments);
    const SystemTexts environment(child, child.environment.toStringList());

    posix_spawn_file_actions_t files;
    posix_spawnattr_t settings;
    ::posix_spawn_file_actions_init(&files);
    ::posix_spawnattr_init(&settings);
    const auto cleanUp = qScopeGuard([&] {
        ::posix_spawn_file_actions_destroy(&files);
        ::posix_spawnattr_destroy(&settings);
    });
    ::posix_spawn_file_actions_adddup2(&files, input.reading.get(), STDIN_FILENO);
    ::posix_spawn_file_actions_adddup2(&files, output.writing.get(), STDOUT_FILENO);
    ::posix_spawn_file_actions_adddup2(&files, errors.writing.get(), STDERR_FILENO);
    ::posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);

    sigset_t none, all;
    ::sigemptyset(&none);
    ::sigfillset(&all);
    ::posix_spawnattr_setsigmask(&settings, &none);
    ::posix_spawnattr_setsigdefault(&settings, &all);
    ::posix_spawnattr_setflags(&settings, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETPGROUP);

    keepExitCodes();
    pid_t process = 0;
    if (const int error =
            ::posix_spawnp(&process, arguments.get()[0], &files, &settings, arguments.get(), environment.get()))
        failToStart(child, error);
    if (constexpr int lowest = 19; child.priority == ChildProgram::Priority::low)
        ::setpriority(PRIO_PGRP, id_t(process), lowest);
    return process;
}

// A process and the group that it leads. Neither outlasts this object.
class ProcessGroup {
public:
    explicit ProcessGroup(pid_t leader) : m_leader(leader) { }
    ProcessGroup(const ProcessGroup&) = delete;
    ~ProcessGroup()
    {
        if (m_leader)
            end();
    }

    // A descriptor that becomes readable when the leader has ended.
    int watch() const { return int(::syscall(SYS_pidfd_open, m_leader, 0)); }
    // The leader alone, which knows best how to end those that it started.
    void askToEnd() const
    {
        if (m_leader)
            ::kill(m_leader, SIGTERM);
    }

    // Gives the leader's exit code. Until it is reaped, its number can't become that of a stranger.
    std::optional<int> end()
    {
        const pid_t leader = std::exchange(m_leader, 0);
        ::kill(-leader, SIGKILL);
        ::kill(leader, SIGKILL); // it may have gone over to another group
        int status = 0;
        while (::waitpid(leader, &status, 0) < 0) {
            if (errno != EINTR)
                return std::nullopt;
        }
        return WIFEXITED(status) ? std::optional(WEXITSTATUS(status)) : std::nullopt;
    }

private:
    pid_t m_leader;
};

// We hold both ends of the pipes throughout. So a program that closes its input can't give us SIGPIPE, and one that
// closes its output can't keep poll() from sleeping. What counts is the program's end, not that of its output.
class Run {
public:
    explicit Run(const ChildProgram& child)
        : m_child(child), m_input(child), m_output(child), m_errors(child), m_unsent(child.input),
          m_stopped(opened(child, ::eventfd(0, EFD_CLOEXEC))), m_processes(spawn(child, m_input, m_output, m_errors)),
          m_ended(opened(child, m_processes.watch()))
    {
        ::fcntl(m_input.writing.get(), F_SETFL, O_NONBLOCK);
        if (child.timeLimit)
            m_deadline.setRemainingTime(*child.timeLimit, Qt::PreciseTimer);
    }

    ChildProgramResult finish(const std::stop_token& stop)
    {
        const std::stop_callback onStop(stop, [this] { ::eventfd_write(m_stopped.get(), 1); });
        while (!waitForEndOrWork()) {
            if (stop.stop_requested())
                giveUp(ChildProgramError::cancelled);
            if (m_deadline.hasExpired() && !giveUp(ChildProgramError::timedOut))
                break;
            sendInput();
            takeOutput();
        }
        m_result.exitCode = m_processes.end();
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
        constexpr int none = -1;
        pollfd watched[] = {{m_ended.get(), POLLIN, 0}, {m_failure ? none : m_stopped.get(), POLLIN, 0},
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
        m_processes.askToEnd();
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
    const Descriptor m_stopped;
    ProcessGroup m_processes;
    const Descriptor m_ended;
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
    return Run(*this).finish(stop);
}
