#include "Commands/QueryNormalizer.h"

#include "Text/CanonicalText.h"

QString QueryNormalizer::normalize(const QString& text) { return CanonicalText::lowerCased(text.simplified()); }
