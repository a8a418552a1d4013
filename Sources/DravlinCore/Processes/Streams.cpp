#include "Processes/Streams.h"

#include <cerrno>
#include <unistd.h>

std::optional<QByteArray> readInput(qsizetype maximumBytes)
{
    QByteArray input;
    char chunk[16 * 1024];
    for (ssize_t count; (count = ::read(STDIN_FILENO, chunk, sizeof chunk)) != 0;) {
        if (count < 0 && errno != EINTR)
            break;
        if (count > 0 && input.size() <= maximumBytes) // the rest is read too, or its writer would be stuck
            input.append(chunk, count);
    }
    return input.size() <= maximumBytes ? std::optional(input) : std::nullopt;
}

bool writeAll(QByteArrayView bytes, int descriptor)
{
    while (!bytes.isEmpty()) {
        const ssize_t count = ::write(descriptor, bytes.data(), std::size_t(bytes.size()));
        if (count > 0)
            bytes = bytes.sliced(count);
        else if (count == 0 || errno != EINTR)
            return false;
    }
    return true;
}
