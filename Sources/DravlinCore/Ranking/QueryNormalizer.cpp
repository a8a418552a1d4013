#include "Ranking/QueryNormalizer.h"

#include "Text/CanonicalText.h"

QString QueryNormalizer::lowerCased(const QString& text)
{
    // Greek writes one letter in two shapes, and its capitals don't tell which.
    return CanonicalText::lowerCased(text).replace(u'ς', u'σ');
}

QString QueryNormalizer::normalize(const QString& text) { return lowerCased(text.simplified()); }
