#pragma once

#include <QString>

namespace QueryNormalizer {

// Lower-cased for comparing: each letter in one shape, and in its place.
QString lowerCased(const QString& text);

// The same of the trimmed text, with single blanks between the words.
QString normalize(const QString& text);

}
