#include "Text/CanonicalText.h"

#include "Text/Characters.h"
#include "Text/PlainLatin.h"

#include <unicode/normalizer2.h>
#include <unicode/ustring.h>

using namespace Qt::StringLiterals;

namespace {

// ICU sorts the marks on a letter in a time that grows with the square of their number. No script has nearly so many on
// one letter, and stored fingerprints depend on this number only for texts that have more.
constexpr int mostMarksSortedTogether = 64;

// The end of the text, or the place of the first mark that is one too many in a row.
qsizetype endOfPiece(QStringView text, const icu::Normalizer2& decomposition)
{
    constexpr UChar32 firstMark = 0x300;
    int marks = 0;
    for (qsizetype start = 0, end = 0; end < text.size(); start = end) {
        UChar32 character;
        U16_NEXT(text.utf16(), end, text.size(), character);
        marks = character < firstMark || decomposition.hasBoundaryBefore(character) ? 0 : marks + 1;
        if (marks > mostMarksSortedTogether)
            return start;
    }
    return text.size();
}

// QString::normalized has faults in some Indic scripts.
QString normalized(const QString& text, const icu::Normalizer2* (*instance)(UErrorCode&))
{
    UErrorCode status = U_ZERO_ERROR;
    const icu::Normalizer2* const form = instance(status);
    const icu::Normalizer2* const decomposition = icu::Normalizer2::getNFDInstance(status);
    QString result;
    for (QStringView rest = text; !rest.isEmpty() && U_SUCCESS(status);) {
        const qsizetype size = endOfPiece(rest, *decomposition);
        constexpr bool isTerminated = false;
        const icu::UnicodeString piece =
            form->normalize(icu::UnicodeString(isTerminated, rest.utf16(), int32_t(size)), status);
        // Not through QString::fromUtf16, which takes a U+FEFF or U+FFFE at the start for a mark of byte order.
        result += QStringView(piece.getBuffer(), piece.length());
        rest = rest.sliced(size);
    }
    return U_SUCCESS(status) ? result : text;
}

}

QString CanonicalText::composed(const QString& text)
{
    return isPlainLatin(text) ? text : normalized(text, icu::Normalizer2::getNFCInstance);
}

QString CanonicalText::decomposed(const QString& text) { return normalized(text, icu::Normalizer2::getNFDInstance); }

QString CanonicalText::lowerCased(const QString& text)
{
    // QString::toLower moves the rest of the text at every İ, which takes seconds in a long one.
    const QString lowered = QString(text).replace(u'İ', u"i\u0307"_s).toLower();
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
    return whole.startsWith(beginning) && Characters::indexOf(whole, beginning) == 0;
}

bool CanonicalText::contains(const QString& text, const QString& part)
{
    const qsizetype place = isPlainLatin(text) && isPlainLatin(part)
        ? Characters::indexOf(text, part)
        : Characters::indexOf(composed(text), composed(part));
    return place >= 0;
}
