#include "Base/Files.h"

#include "Base/Descriptor.h"
#include "Base/Error.h"

#include <QDir>
#include <QFile>
#include <QSaveFile>

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

// Without O_NONBLOCK, opening a pipe would wait for somebody to write into it.
constexpr int forReading = O_RDONLY | O_CLOEXEC | O_NONBLOCK;

// The system would take a path that holds a NUL for a shorter one.
bool isCutShort(const QString& path) { return path.contains(QChar::Null); }

Descriptor open(int folder, const QString& name, int flags, const QString& path)
{
    if (isCutShort(name))
        throw Error(FileError::notFound, {path});
    Descriptor opened(::openat(folder, QFile::encodeName(name).constData(), flags));
    if (opened.get() < 0) {
        switch (errno) {
        case ENOENT:
            throw Error(FileError::notFound, {path});
        case ELOOP: // a link where none is allowed
        case ENOTDIR:
        case ENXIO: // a socket
            throw Error(FileError::notRegularFile, {path});
        default:
            throw Error(FileError::unreadable, {path});
        }
    }
    return opened;
}

QByteArray readAll(const Descriptor& file, qint64 maximumBytes, const QString& path)
{
    struct stat status;
    if (::fstat(file.get(), &status) != 0)
        throw Error(FileError::unreadable, {path});
    if (!S_ISREG(status.st_mode))
        throw Error(FileError::notRegularFile, {path});
    if (status.st_size > maximumBytes)
        throw Error(FileError::tooLarge, {path});

    // The file may grow while it is read; one byte more than it had shows that.
    QByteArray contents(status.st_size + 1, Qt::Uninitialized);
    qsizetype size = 0;
    while (true) {
        const ssize_t count = ::read(file.get(), contents.data() + size, std::size_t(contents.size() - size));
        if (count < 0 && errno == EINTR)
            continue;
        if (count < 0)
            throw Error(FileError::unreadable, {path});
        if (count == 0)
            break;
        size += count;
        if (size > maximumBytes)
            throw Error(FileError::tooLarge, {path});
        if (size == contents.size())
            contents.resize(std::min<qsizetype>(2 * size, maximumBytes) + 1);
    }
    contents.truncate(size);
    return contents;
}

}

QByteArray Files::read(const QString& path, qint64 maximumBytes)
{
    return readAll(open(AT_FDCWD, path, forReading, path), maximumBytes, path);
}

QByteArray Files::readBelow(const QString& folder, const QString& relativePath, qint64 maximumBytes)
{
    const QString path = folder + u'/' + relativePath;
    QStringList names = relativePath.split(u'/');
    const QString fileName = names.takeLast();
    if (names.contains(".."_L1) || fileName == ".."_L1)
        throw Error(FileError::notRegularFile, {path});

    Descriptor inner = open(AT_FDCWD, folder, O_PATH | O_DIRECTORY | O_CLOEXEC, path);
    for (const QString& name : names)
        inner = open(inner.get(), name, O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC, path);
    return readAll(open(inner.get(), fileName, forReading | O_NOFOLLOW, path), maximumBytes, path);
}

void Files::write(const QString& path, const QByteArray& contents)
{
    QSaveFile file(path);
    const bool isWritten = !isCutShort(path) && file.open(QIODevice::WriteOnly)
        && file.setPermissions(QFile::ReadOwner | QFile::WriteOwner) && file.write(contents) == contents.size();
    // commit() overlooks that its buffer didn't fit on the disk, and would put the cut file in the old one's place.
    if (!isWritten || !file.flush() || !file.commit())
        throw Error(FileError::unwritable, {path});
}

void Files::createFolder(const QString& path)
{
    if (isCutShort(path))
        throw Error(FileError::unwritable, {path});
    if (QDir(path).exists())
        return;
    if (const QString parent = QFileInfo(path).path(); parent != path)
        createFolder(parent);
    const bool isMade = ::mkdir(QFile::encodeName(path).constData(), S_IRWXU) == 0;
    if (!isMade && !QDir(path).exists()) // it may have been made meanwhile
        throw Error(FileError::unwritable, {path});
}
