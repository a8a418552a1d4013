#include "Ranking/QueryNormalizer.h"

#include "Text/CanonicalText.h"
#include "Text/UsualSigns.h"

using namespace Qt::StringLiterals;

QString QueryNormalizer::lowerCased(const QString& text)
{
    return withUsualSigns(CanonicalText::lowerCased(text)).replace(u"i\u0307"_s, u"i"_s); // from the Turkish İ
}

QString QueryNormalizer::normalize(const QString& text) { return lowerCased(text.simplified()); }
