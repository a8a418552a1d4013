#pragma once

#include <QFile>
#include <QStringList>

#include <system_error>
#include <vector>

// Texts as the system takes arguments and variables.
class SystemTexts {
public:
    explicit SystemTexts(const QStringList& texts) // throws std::system_error
    {
        for (const QString& text : texts) {
            if (text.contains(QChar::Null)) // it would arrive cut short
                throw std::system_error(EINVAL, std::generic_category());
            m_pointers.push_back(m_bytes.emplace_back(QFile::encodeName(text)).data());
        }
        m_pointers.push_back(nullptr);
    }

    char* const* get() const { return m_pointers.data(); }

private:
    QByteArrayList m_bytes;
    std::vector<char*> m_pointers;
};
