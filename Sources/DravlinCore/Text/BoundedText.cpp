#include "Text/BoundedText.h"

#include "Text/Characters.h"

QString boundedText(const QString& text, qsizetype maximumBytes)
{
    qsizetype end = 0;
    while (end < text.size()) {
        const QChar unit = text[end];
        const bool isPair = unit.isHighSurrogate() && end + 1 < text.size() && text[end + 1].isLowSurrogate();
        maximumBytes -= isPair ? 4 : unit < u'\u0080' ? 1 : unit < u'\u0800' ? 2 : 3;
        if (maximumBytes < 0)
            return text.first(end);
        end += isPair ? 2 : 1;
    }
    return text;
}

QString boundedCharacters(const QString& text, qsizetype maximumBytes)
{
    return Characters::first(text, Characters::position(text, boundedText(text, maximumBytes).size()));
}

bool fits(QStringView text, qsizetype maximumBytes)
{
    constexpr qsizetype mostBytesOfOneUnit = 3;
    return mostBytesOfOneUnit * text.size() <= maximumBytes || text.toUtf8().size() <= maximumBytes;
}

bool isBoundedText(QStringView text, qsizetype maximumBytes)
{
    return !text.trimmed().isEmpty() && fits(text, maximumBytes);
}
