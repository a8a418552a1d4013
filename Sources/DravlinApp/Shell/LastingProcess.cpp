#include "Shell/LastingProcess.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Else a pipe or a terminal that the output went to would never see its end, and the disk that the command was called
// from couldn't be unmounted.
void letGoOfSurroundings()
{
    std::fflush(nullptr);
    ::setsid();
    [[maybe_unused]] const int hasMoved = ::chdir("/");
    const int nowhere = ::open("/dev/null", O_RDWR);
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        ::dup2(nowhere, stream);
    ::close(nowhere);
}

}

int runInLastingProcess(const std::function<int()>& work, const std::function<void()>& stay)
{
    int ends[2];
    if (::pipe2(ends, O_CLOEXEC) != 0)
        return EXIT_FAILURE;
    const auto [reading, writing] = ends;
    const pid_t child = ::fork();
    if (child == 0) {
        const int status = work();
        letGoOfSurroundings();
        if (::write(writing, &status, sizeof status) == sizeof status && status == EXIT_SUCCESS)
            stay();
        std::exit(status);
    }
    ::close(writing);
    int status = EXIT_FAILURE; // as it stays when the child dies
    while (child > 0 && ::read(reading, &status, sizeof status) < 0 && errno == EINTR) { }
    ::close(reading);
    return status;
}
