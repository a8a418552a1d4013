#pragma once

#include "Base/Files.h"

// A file that somebody holds in memory and others may write too: a sync, a restored backup, an editor, another process
// of ours. Whoever owns this guards it, and takes before each change what stands in the file by then, since writing
// replaces all of it. Throws FileError.
class SharedFile {
public:
    SharedFile(const QString& path, qint64 maximumBytes) : m_path(path), m_maximumBytes(maximumBytes) { }

    const QString& path() const { return m_path; }

    // Hands over what stands in the file, unless that was taken or written here before. A taker that throws gets it
    // again next time. False where there is no file.
    bool takeNews(const std::function<void(QByteArray contents)>& take);
    void write(const QByteArray& contents);

private:
    const QString m_path;
    const qint64 m_maximumBytes;
    std::optional<Files::Stamp> m_known;
};
