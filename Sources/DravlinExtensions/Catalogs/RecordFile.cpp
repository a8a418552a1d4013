#include "Catalogs/RecordFile.h"

#include "Base/UUID.h"

#include <QDir>

using namespace Qt::StringLiterals;

void RecordFile::write(const QByteArray& document)
{
    require(document.size() <= m_maximumBytes, FileError::tooLarge, {m_path});
    Files::createFolder(QFileInfo(m_path).path());
    const QString aside = m_path + ".unusable-"_L1 + newUpperCaseUUID();
    const bool isInTheWay = m_isRejected && QFileInfo::exists(m_path);
    require(!isInTheWay || QDir().rename(m_path, aside), FileError::unwritable, {m_path});
    try {
        Files::write(m_path, document);
    } catch (const Error<FileError>&) {
        if (isInTheWay)
            QDir().rename(aside, m_path);
        throw;
    }
    if (isInTheWay)
        qWarning("A file that could not be used is now %s", qUtf8Printable(aside));
    m_isRejected = false;
}
