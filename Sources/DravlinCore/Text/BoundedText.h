#pragma once

#include <QString>

// Limits that count the bytes of UTF-8.

// The text, or as many whole code points of its beginning as take up at most this many bytes.
QString boundedText(const QString& text, qsizetype maximumBytes);
// The same with whole characters as a reader counts them.
QString boundedCharacters(const QString& text, qsizetype maximumBytes);

bool fits(QStringView text, qsizetype maximumBytes);
// More than white space, which counts too.
bool isBoundedText(QStringView text, qsizetype maximumBytes);
