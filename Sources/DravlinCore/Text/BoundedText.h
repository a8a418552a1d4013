#pragma once

#include <QString>

// The text, or as many whole code points of its beginning as take up at most this many bytes in UTF-8.
QString boundedText(const QString& text, qsizetype maximumBytes);
