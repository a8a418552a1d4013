#pragma once

#include "Base/Files.h"

#include <QString>

// A page whose examples the tests follow to the letter.
class DocumentationPage {
public:
    explicit DocumentationPage(const QString& name)
        : m_text(QString::fromUtf8(Files::read(qEnvironmentVariable("DRAVLIN_DOCUMENTATION") + u'/' + name, 100'000)))
    {
    }

    const QString& text() const { return m_text; }
    // What first stands between the two.
    QString between(const QString& start, const QString& end) const
    {
        return m_text.section(start, 1).section(end, 0, 0);
    }

private:
    const QString m_text;
};
