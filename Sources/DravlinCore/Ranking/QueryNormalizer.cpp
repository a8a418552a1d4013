#include "Ranking/QueryNormalizer.h"

#include "Text/CanonicalText.h"

QString QueryNormalizer::normalize(const QString& text)
{
    // Greek writes one letter in two shapes, and its capitals don't tell which.
    return CanonicalText::lowerCased(text.simplified()).replace(u'ς', u'σ');
}
