#include "Database/DatabaseJournals.h"

#include "Base/Files.h"

#include <QFile>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>

namespace {

constexpr const char* attribute = "user.dravlin.database";

// A new file may get the number of one that was deleted, but isn't as old.
QByteArray identityOf(const QString& path)
{
    struct statx file = {};
    ::statx(AT_FDCWD, QFile::encodeName(path).constData(), 0, STATX_INO | STATX_BTIME, &file);
    const qint64 birth = file.stx_btime.tv_sec * 1'000'000'000 + file.stx_btime.tv_nsec;
    return QByteArray::number(qulonglong(file.stx_ino)) + '/' + QByteArray::number(birth) + ' ';
}

QByteArray markOn(const QString& path)
{
    char mark[128];
    const ssize_t size = ::getxattr(QFile::encodeName(path).constData(), attribute, mark, sizeof(mark));
    return {mark, std::max<ssize_t>(size, 0)};
}

QStringList journalsOf(const QString& database)
{
    return {database + QLatin1StringView("-wal"), database + QLatin1StringView("-shm")};
}

}

bool DatabaseJournals::mark(const QString& database)
{
    bool isKept = true;
    for (const QString& journal : journalsOf(database)) {
        const QByteArray path = QFile::encodeName(journal);
        const QByteArray mark = identityOf(journal) + identityOf(database);
        isKept &= ::setxattr(path.constData(), attribute, mark.constData(), std::size_t(mark.size()), 0) == 0;
    }
    return isKept;
}

void DatabaseJournals::removeThoseOfFormerFile(const QString& database)
{
    for (const QString& journal : journalsOf(database)) {
        const QByteArray mark = markOn(journal);
        const QByteArray itself = identityOf(journal); // or it is a copy, which came with the marks of another disk
        if (mark.startsWith(itself) && mark != itself + identityOf(database))
            Files::remove(journal);
    }
}

void DatabaseJournals::remove(const QString& database)
{
    for (const QString& journal : journalsOf(database))
        QFile::remove(journal);
}
