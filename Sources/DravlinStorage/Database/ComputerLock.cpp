#include "Database/ComputerLock.h"

#include "Database/DatabaseError.h"

#include <QFile>
#include <QSysInfo>

#include <fcntl.h>
#include <sys/stat.h>

// Each computer holds a byte of its own, and looks whether another one is held. It is told by its start, since a name
// may change meanwhile, and copied systems have the same number.
Descriptor lockForThisComputer(const QString& folder)
{
    Descriptor file(::open(QFile::encodeName(folder + QLatin1StringView("/.computer")).constData(),
        O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR));
    const off_t ours = 1 + QSysInfo::bootUniqueId().left(8).toUInt(nullptr, 16);
    struct flock held = {.l_type = F_RDLCK, .l_whence = SEEK_SET, .l_start = ours, .l_len = 1, .l_pid = 0};
    ::fcntl(file.get(), F_OFD_SETLK, &held);

    constexpr off_t toTheEnd = 0;
    for (const auto& [start, length] : {std::pair(off_t(0), ours), std::pair(ours + 1, toTheEnd)}) {
        struct flock other = {.l_type = F_WRLCK, .l_whence = SEEK_SET, .l_start = start, .l_len = length, .l_pid = 0};
        if (::fcntl(file.get(), F_OFD_GETLK, &other) == 0 && other.l_type != F_UNLCK)
            throw Error(DatabaseError::busy, {QStringLiteral("Another computer has the clipboard history open")});
    }
    return file;
}
