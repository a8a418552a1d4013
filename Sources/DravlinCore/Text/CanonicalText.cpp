#include "Text/CanonicalText.h"

#include "Text/Characters.h"
#include "Text/PlainLatin.h"

#include <unicode/unorm2.h>
#include <unicode/ustring.h>

namespace {

// QString::normalized has faults in some Indic scripts.
QString normalized(const QString& text)
{
    UErrorCode status = U_ZERO_ERROR;
    const UNormalizer2* form = unorm2_getNFCInstance(&status);
    std::u16string composed(std::size_t(text.size()), u'\0');
    const auto normalize = [&] {
        const QStringView source = text;
        const int32_t size = unorm2_normalize(
            form, source.utf16(), int32_t(source.size()), composed.data(), int32_t(composed.size()), &status);
        composed.resize(std::size_t(size));
    };
    normalize();
    if (status == U_BUFFER_OVERFLOW_ERROR) { // now it has the size that is needed
        status = U_ZERO_ERROR;
        normalize();
    }
    return U_SUCCESS(status) ? QString::fromStdU16String(composed) : text;
}

}

QString CanonicalText::composed(const QString& text) { return isPlainLatin(text) ? text : normalized(text); }

QString CanonicalText::lowerCased(const QString& text)
{
    const QString lowered = text.toLower();
    // A letter may compose only in its lower case, as H with a line below does.
    return composed(lowered);
}

bool CanonicalText::equal(const QString& left, const QString& right)
{
    return left == right || (!(isPlainLatin(left) && isPlainLatin(right)) && composed(left) == composed(right));
}

std::strong_ordering CanonicalText::compare(const QString& left, const QString& right)
{
    const QString first = composed(left);
    const QString second = composed(right);
    constexpr bool byCodePoint = true;
    return u_strCompare(QStringView(first).utf16(), int32_t(first.size()), QStringView(second).utf16(),
               int32_t(second.size()), byCodePoint)
        <=> 0;
}

bool CanonicalText::startsWith(const QString& text, const QString& start)
{
    const QString whole = composed(text);
    const QString beginning = composed(start);
    return whole.startsWith(beginning) && Characters::isBoundary(whole, beginning.size());
}

bool CanonicalText::contains(const QString& text, const QString& part)
{
    const qsizetype place = isPlainLatin(text) && isPlainLatin(part)
        ? Characters::indexOf(text, part)
        : Characters::indexOf(composed(text), composed(part));
    return place >= 0;
}
