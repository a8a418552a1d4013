#include "Processes/ProcessGroup.h"

#include "Processes/SystemTexts.h"

#include <QScopeGuard>

#include <csignal>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>

namespace {

// Whoever started us may have left SIGCHLD ignored, and then the system throws exit codes away.
void keepExitCodes()
{
    struct sigaction action = {};
    if (::sigaction(SIGCHLD, nullptr, &action) == 0 && action.sa_handler == SIG_IGN)
        ::signal(SIGCHLD, SIG_DFL);
}

pid_t spawn(const SystemTexts& arguments, const SystemTexts& environment, const Pipe& input, const Pipe& output,
    const Pipe& errors)
{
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
        throw std::system_error(error, std::generic_category());
    return process;
}

// Should we be killed, nobody would end the group any more. But the system then closes this unused pipe, and the end
// that goes first makes the other one send its signal.
void killWhenClosed(const Pipe& lifeline, pid_t group)
{
    for (const int end : {lifeline.reading.get(), lifeline.writing.get()}) {
        ::fcntl(end, F_SETOWN, -group);
        ::fcntl(end, F_SETSIG, SIGKILL);
        ::fcntl(end, F_SETFL, O_ASYNC);
    }
}

}

ProcessGroup::ProcessGroup(const QStringList& programAndArguments, const QStringList& environment, const Pipe& input,
    const Pipe& output, const Pipe& errors)
    : m_leader(spawn(SystemTexts(programAndArguments), SystemTexts(environment), input, output, errors)),
      m_ended(int(::syscall(SYS_pidfd_open, m_leader, 0)))
{
    killWhenClosed(m_lifeline, m_leader);
    if (m_ended.get() < 0) {
        const int error = errno;
        end();
        throw std::system_error(error, std::generic_category());
    }
}

ProcessGroup::~ProcessGroup() { end(); }

void ProcessGroup::signalLeader(int signal) const
{
    if (m_leader)
        ::kill(m_leader, signal);
}

void ProcessGroup::signalAll(int signal) const
{
    if (!m_leader)
        return;
    ::kill(-m_leader, signal);
    if (::getpgid(m_leader) != m_leader) // it has gone over to another group
        signalLeader(signal);
}

std::optional<int> ProcessGroup::end()
{
    if (!m_leader)
        return std::nullopt;
    signalLeader(SIGKILL);
    signalAll(SIGKILL);
    const pid_t leader = std::exchange(m_leader, 0);
    int status = 0;
    while (::waitpid(leader, &status, 0) < 0) {
        if (errno != EINTR)
            return std::nullopt;
    }
    return status;
}
