#include "Base/SharedFile.h"

bool SharedFile::takeNews(const std::function<void(QByteArray contents)>& take)
{
    const auto file = Files::find(m_path);
    if (!file)
        return false;
    const Files::Stamp stamp = Files::stampOf(file->get(), m_path);
    if (stamp != m_known) {
        take(Files::read(m_path, m_maximumBytes));
        m_known = stamp;
    }
    return true;
}

void SharedFile::write(const QByteArray& contents) { m_known = Files::write(m_path, contents); }
