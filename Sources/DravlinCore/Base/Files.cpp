#include "Base/Files.h"

#include "Base/UUID.h"

#include <QDir>
#include <QFile>
#include <QSaveFile>

#include <array>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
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

Descriptor openBelow(const QString& folder, const QString& relativePath, const QString& path)
{
    QStringList names = relativePath.split(u'/');
    const QString fileName = names.takeLast();
    if (names.contains(".."_L1) || fileName == ".."_L1)
        throw Error(FileError::notRegularFile, {path});

    Descriptor inner = open(AT_FDCWD, folder, O_PATH | O_DIRECTORY | O_CLOEXEC, path);
    for (const QString& name : names)
        inner = open(inner.get(), name, O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC, path);
    return open(inner.get(), fileName, forReading | O_NOFOLLOW, path);
}

struct stat statusOf(int descriptor, const QString& path)
{
    struct stat status;
    if (::fstat(descriptor, &status) != 0)
        throw Error(FileError::unreadable, {path});
    return status;
}

bool saysThatDiskIsFull(int error) { return error == ENOSPC || error == EDQUOT || error == EFBIG; }

// A folder on the network often knows no permissions. Its server decides who reads it.
bool keepToUser(int descriptor)
{
    return ::fchmod(descriptor, S_IRUSR | S_IWUSR) == 0 || errno == ENOTSUP || errno == EPERM;
}

// The size that it has now, if it is a file that may be read.
qint64 checkedSize(const Descriptor& file, qint64 maximumBytes, const QString& path)
{
    const struct stat status = statusOf(file.get(), path);
    if (!S_ISREG(status.st_mode))
        throw Error(FileError::notRegularFile, {path});
    if (status.st_size > maximumBytes)
        throw Error(FileError::tooLarge, {path});
    return status.st_size;
}

void readPieces(const Descriptor& file, qint64 maximumBytes, const QString& path, const Files::TakePiece& take)
{
    std::array<char, 64 * 1024> piece;
    while (const ssize_t count = ::read(file.get(), piece.data(), piece.size())) {
        if (count < 0 && errno == EINTR)
            continue;
        if (count < 0)
            throw Error(FileError::unreadable, {path});
        maximumBytes -= count;
        if (maximumBytes < 0) // it has grown meanwhile
            throw Error(FileError::tooLarge, {path});
        take({piece.data(), count});
    }
}

QByteArray readAll(const Descriptor& file, qint64 maximumBytes, const QString& path)
{
    QByteArray contents;
    contents.reserve(checkedSize(file, maximumBytes, path));
    readPieces(file, maximumBytes, path, [&contents](QByteArrayView piece) { contents.append(piece); });
    return contents;
}

}

QString describe(const Error<FileError>& error)
{
    constexpr QStringView sentences[] = {u"“%1” doesn’t exist.", u"“%1” is not a regular file.", u"“%1” is too large.",
        u"“%1” could not be read.", u"“%1” could not be written.", u"The disk is full."};
    return sentences[int(error.kind)].toString().replace("%1"_L1, std::get<QString>(error.details.front().value));
}

QByteArray Files::read(const QString& path, qint64 maximumBytes)
{
    return readAll(open(AT_FDCWD, path, forReading, path), maximumBytes, path);
}

bool Files::isPlainRelativePath(const QString& path)
{
    const auto isName = [](const QString& piece) { return !piece.isEmpty() && piece != "."_L1 && piece != ".."_L1; };
    return !path.contains(u'\\') && !isCutShort(path) && std::ranges::all_of(path.split(u'/'), isName);
}

QByteArray Files::readBelow(const QString& folder, const QString& relativePath, qint64 maximumBytes)
{
    const QString path = folder + u'/' + relativePath;
    return readAll(openBelow(folder, relativePath, path), maximumBytes, path);
}

void Files::readBelow(const QString& folder, const QString& relativePath, qint64 maximumBytes, const TakePiece& take)
{
    const QString path = folder + u'/' + relativePath;
    const Descriptor file = openBelow(folder, relativePath, path);
    checkedSize(file, maximumBytes, path);
    readPieces(file, maximumBytes, path, take);
}

qint64 Files::sizeBelow(const QString& folder, const QString& relativePath, qint64 maximumBytes)
{
    const QString path = folder + u'/' + relativePath;
    return checkedSize(openBelow(folder, relativePath, path), maximumBytes, path);
}

Files::Stamp Files::write(const QString& path, const QByteArray& contents)
{
    return write(path, [&contents](const TakePiece& take) { take(contents); });
}

Files::Stamp Files::write(const QString& path, const GivePieces& give)
{
    const auto require = [&path](bool succeeded) {
        if (!succeeded)
            throw Error(saysThatDiskIsFull(errno) ? FileError::diskFull : FileError::unwritable, {path});
    };
    errno = 0; // not every failure sets it
    QSaveFile file(path);
    require(!isCutShort(path) && file.open(QIODevice::WriteOnly) && keepToUser(file.handle()));
    give([&](QByteArrayView piece) { require(file.write(piece.data(), piece.size()) == piece.size()); });
    // commit() overlooks that its buffer didn't fit on the disk, and would put the cut file in the old one's place.
    // It also overlooks a failed sync, which is when a disk on the network first says that it is full.
    require(file.flush() && (::fdatasync(file.handle()) == 0 || errno == EINVAL));
    const Stamp stamp = stampOf(file.handle(), path);
    require(file.commit());
    return stamp;
}

std::optional<Descriptor> Files::find(const QString& path)
{
    try {
        return open(AT_FDCWD, path, O_PATH | O_CLOEXEC, path);
    } catch (const Error<FileError>& error) {
        if (error.kind == FileError::notFound && !QFileInfo(path).isSymLink())
            return std::nullopt;
        throw;
    }
}

Files::Stamp Files::stampOf(int descriptor, const QString& path)
{
    const struct stat status = statusOf(descriptor, path);
    return {
        qint64(status.st_dev), qint64(status.st_ino), status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

void Files::writeAndKeepUnusable(const QString& path, const QByteArray& contents)
{
    const QString aside = path + ".unusable-"_L1 + newUpperCaseUUID();
    const bool isInTheWay = QFileInfo::exists(path);
    if (isInTheWay && !QDir().rename(path, aside))
        throw Error(FileError::unwritable, {path});
    try {
        write(path, contents);
    } catch (const Error<FileError>&) {
        if (isInTheWay)
            QDir().rename(aside, path);
        throw;
    }
    if (isInTheWay)
        qWarning("A file that could not be used is now %s", qUtf8Printable(aside));
}

void Files::copyBelow(
    const QString& folder, const QString& relativePath, qint64 maximumBytes, const QString& destination)
{
    write(destination, [&](const TakePiece& take) { readBelow(folder, relativePath, maximumBytes, take); });
}

void Files::remove(const QString& path)
{
    const bool isGone = !isCutShort(path)
        && (::unlink(QFile::encodeName(path).constData()) == 0 || errno == ENOENT || errno == ENOTDIR);
    if (!isGone)
        throw Error(FileError::unwritable, {path});
}

// Opened anew each time, which is what keeps threads of one process apart. The system lets go when its holder dies.
Descriptor Files::lockFolder(const QString& path)
{
    const QString file = path + "/.lock"_L1;
    Descriptor lock(::open(QFile::encodeName(file).constData(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR));
    while (::flock(lock.get(), LOCK_EX) != 0) {
        if (errno != EINTR)
            throw Error(FileError::unwritable, {file});
    }
    return lock;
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
