#pragma once

#include <QStringView>

#include <cstring>

// Most texts are plain Latin: every UTF-16 unit is below U+0200. They need no Unicode tables, since such a text is its
// own Normalization Form C and each of its units is one character, CR LF apart.
inline bool isPlainLatin(QStringView text)
{
    constexpr quint64 beyondPlainLatin = 0xFE00'FE00'FE00'FE00;
    constexpr qsizetype unitsInWord = sizeof(quint64) / sizeof(QChar);

    quint64 seen = 0;
    qsizetype index = 0;
    for (; index + unitsInWord <= text.size(); index += unitsInWord) {
        quint64 word;
        std::memcpy(&word, text.data() + index, sizeof word);
        seen |= word;
    }
    for (; index < text.size(); ++index)
        seen |= text[index].unicode();
    return (seen & beyondPlainLatin) == 0;
}
