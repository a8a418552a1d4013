#include "Base/CanonicalText.h"

#include "Base/Characters.h"
#include "Base/PlainLatin.h"

namespace {

bool containsComposed(QStringView text, QStringView part)
{
    for (qsizetype start = 0; (start = text.indexOf(part, start)) >= 0; ++start) {
        if (Characters::isBoundary(text, start) && Characters::isBoundary(text, start + part.size()))
            return true;
    }
    return false;
}

}

QString CanonicalText::composed(const QString& text)
{
    return isPlainLatin(text) ? text : text.normalized(QString::NormalizationForm_C);
}

QString CanonicalText::lowerCased(const QString& text)
{
    const QString lowered = text.toLower();
    // A letter may compose only in its lower case, as H with a line below does.
    return isPlainLatin(lowered) ? lowered : lowered.normalized(QString::NormalizationForm_C);
}

bool CanonicalText::equal(const QString& left, const QString& right)
{
    return left == right || (!(isPlainLatin(left) && isPlainLatin(right)) && composed(left) == composed(right));
}

bool CanonicalText::startsWith(const QString& text, const QString& start)
{
    const QString whole = composed(text);
    const QString beginning = composed(start);
    return whole.startsWith(beginning) && Characters::isBoundary(whole, beginning.size());
}

bool CanonicalText::contains(const QString& text, const QString& part)
{
    if (isPlainLatin(text) && isPlainLatin(part))
        return containsComposed(text, part);
    return containsComposed(composed(text), composed(part));
}
