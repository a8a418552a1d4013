#include "Commands/QueryNormalizer.h"

#include "Base/CanonicalText.h"

QString QueryNormalizer::normalize(const QString& text) { return CanonicalText::lowerCased(text.simplified()); }
