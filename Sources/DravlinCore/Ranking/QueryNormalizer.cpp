#include "Ranking/QueryNormalizer.h"

#include "Text/CanonicalText.h"

using namespace Qt::StringLiterals;

QString QueryNormalizer::lowerCased(const QString& text)
{
    // Greek writes one letter in two shapes, and Turkish has an i without a dot. Their capitals don't tell which.
    return CanonicalText::lowerCased(text).replace(u'ς', u'σ').replace(u'ı', u'i').replace(u"i\u0307"_s, u"i"_s);
}

QString QueryNormalizer::normalize(const QString& text) { return lowerCased(text.simplified()); }
