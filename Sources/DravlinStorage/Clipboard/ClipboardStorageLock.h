#pragma once

#include "Base/Error.h"
#include "Base/Files.h"

#include <QFile>

#include <cerrno>
#include <sys/file.h>

// Held while files of a clipboard history come or go, so that nobody takes a file for an orphan before its row is
// there. Each lock opens the file anew, which makes it hold between threads as well as between processes. The system
// releases it when its holder dies.
class ClipboardStorageLock {
public:
    explicit ClipboardStorageLock(const QString& root) : m_file(root + QStringLiteral("/.lock"))
    {
        bool isLocked = m_file.open(QIODevice::ReadWrite, QFile::ReadOwner | QFile::WriteOwner);
        while (isLocked && ::flock(m_file.handle(), LOCK_EX) != 0)
            isLocked = errno == EINTR;
        if (!isLocked)
            throw Error(FileError::unwritable, {m_file.fileName()});
    }

private:
    QFile m_file;
};
