// What a key of the desktop runs: it opens the launcher of the Dravlin that runs already, or starts one. A second
// Dravlin would do the same, but first load all its libraries, and what is typed meanwhile goes to the program behind.

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

int main(int, char** arguments)
{
    sockaddr_un place{.sun_family = AF_UNIX, .sun_path = {}}; // where SingleInstance listens
    const char* const folder = std::getenv("XDG_RUNTIME_DIR");
    std::snprintf(place.sun_path, sizeof place.sun_path, "%s/com.quenzel.dravlin", folder ? folder : "");
    const int connection = ::socket(AF_UNIX, SOCK_STREAM, 0);
    if (::connect(connection, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0)
        return EXIT_SUCCESS;

    char* const dravlin = arguments[0]; // lies beside this program, and its name is shorter
    dravlin[std::strlen(dravlin) - std::strlen("Waker")] = '\0';
    ::execlp(dravlin, dravlin, "--launcher", nullptr);
    std::perror(dravlin);
    return EXIT_FAILURE;
}
