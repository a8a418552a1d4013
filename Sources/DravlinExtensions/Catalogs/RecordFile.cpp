#include "Catalogs/RecordFile.h"

#include <QFileInfo>

void RecordFile::takeNews(const std::function<void(const QByteArray&)>& take)
{
    const auto takeIfSound = [&take](const QByteArray& contents) {
        try {
            take(contents);
        } catch (const Error<JsonError>&) { // it won't get better until it changes
        }
    };
    try {
        m_file.takeNews(takeIfSound);
        m_isKnown = true;
    } catch (const Error<FileError>& error) {
        m_isKnown = error.kind == FileError::tooLarge;
        m_isUnusable = m_isUnusable || m_isKnown;
    }
}

void RecordFile::write(const QByteArray& document)
{
    require(document.size() <= m_maximumBytes, FileError::tooLarge, {m_file.path()});
    require(m_isKnown, FileError::unreadable, {m_file.path()});
    Files::createFolder(QFileInfo(m_file.path()).path());
    if (m_isUnusable)
        Files::writeAndKeepUnusable(m_file.path(), document);
    else
        m_file.write(document);
    m_isUnusable = false;
}
