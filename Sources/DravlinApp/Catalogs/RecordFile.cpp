#include "Catalogs/RecordFile.h"

#include "Base/UUID.h"

#include <QDir>

using namespace Qt::StringLiterals;

void RecordFile::write(const QByteArray& document)
{
    if (document.size() > m_maximumBytes)
        throw Error(FileError::tooLarge, {m_path});
    if (m_isRejected && QFileInfo::exists(m_path)) {
        const QString aside = m_path + ".unusable-"_L1 + newUpperCaseUUID();
        if (!QDir().rename(m_path, aside))
            throw Error(FileError::unwritable, {m_path});
        qWarning("A file that could not be used is now %s", qUtf8Printable(aside));
    }
    m_isRejected = false;
    Files::createFolder(QFileInfo(m_path).path());
    Files::write(m_path, document);
}
