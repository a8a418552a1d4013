#pragma once

#include <QString>

namespace QueryNormalizer {

// Trimmed and lower-cased, with single blanks between the words.
QString normalize(const QString& text);

}
