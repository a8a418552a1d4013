#include "Catalogs/RecordFile.h"

#include <QFileInfo>

void RecordFile::write(const QByteArray& document)
{
    require(document.size() <= m_maximumBytes, FileError::tooLarge, {m_path});
    Files::createFolder(QFileInfo(m_path).path());
    if (m_isRejected)
        Files::writeAndKeepUnusable(m_path, document);
    else
        Files::write(m_path, document);
    m_isRejected = false;
}
