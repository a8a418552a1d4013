#include "Text/Words.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QStringList words(const QString& text) { return text.simplified().split(u' ', Qt::SkipEmptyParts); }

std::optional<QString> trimmedUnlessBlank(const std::optional<QString>& text)
{
    const QString trimmed = text.value_or(QString()).trimmed();
    return trimmed.isEmpty() ? std::nullopt : std::optional(trimmed);
}

QString inOneLine(const QString& text)
{
    static const QRegularExpression lineBreak(u"\\R"_s);
    return QString(text).replace(lineBreak, u" "_s).trimmed();
}

QString counted(qsizetype count, const QString& thing)
{
    return QString::number(count) + u' ' + (count == 1 ? thing : thing + u's');
}
