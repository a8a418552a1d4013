#include "ClipboardSearch/ClipboardSearchTerms.h"

#include "ClipboardSearch/MissingKeys.h"
#include "Text/BoundedText.h"
#include "Text/CanonicalText.h"
#include "Text/Characters.h"

#include <QSet>

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/uniset.h>

#include <algorithm>

namespace {

// One character can have any number of marks, and a huge term would slow down every way through the index.
QString term(QStringView wordOrSymbol)
{
    constexpr qsizetype maximumCharacters = 128;
    constexpr qsizetype maximumBytes = 32 * maximumCharacters;
    return Characters::first(boundedText(wordOrSymbol.toString(), maximumBytes), maximumCharacters);
}

bool isASCII(QStringView text)
{
    return std::all_of(text.begin(), text.end(), [](QChar unit) { return unit.unicode() < 0x80; });
}

// Calls `visit(character, start, end)` for each code point, with where it stands.
template <typename Visit>
void forEachCodePoint(QStringView text, Visit visit)
{
    for (qsizetype start = 0, end = 0; end < text.size(); start = end) {
        char32_t character;
        U16_NEXT(text.utf16(), end, text.size(), character);
        visit(character, start, end);
    }
}

QStringView view(const icu::UnicodeString& text) { return {text.getBuffer(), text.length()}; }

// Never freed: a long save may still be using them while the process ends.
const icu::UnicodeSet& characters(const char16_t* pattern)
{
    UErrorCode status = U_ZERO_ERROR;
    icu::UnicodeSet& set = *new icu::UnicodeSet(pattern, status);
    if (U_FAILURE(status))
        qFatal("ICU knows no such characters: %s", u_errorName(status));
    set.freeze();
    return set;
}

// The marks that people leave out when they search: accents, vowel points, joiners and variation selectors. The vowel
// signs of Indic and Thai words belong to their scripts and stay, as do the two marks that turn one kana into another.
const icu::UnicodeSet& optionalMarks()
{
    static const icu::UnicodeSet& marks =
        characters(u"[[:sc=Inherited:] [[:sc=Hebrew:] & [:Mn:]] - [\\u3099 \\u309A]]");
    return marks;
}

const icu::UnicodeSet& widthVariants()
{
    static const icu::UnicodeSet& variants = characters(u"[[:dt=wide:][:dt=narrow:]]");
    return variants;
}

bool isWithoutBlanks(char32_t letter)
{
    static const icu::UnicodeSet& letters = characters(lettersWithoutBlanks);
    return letters.contains(UChar32(letter));
}

void appendAsTyped(icu::UnicodeString& text, char32_t character)
{
    if (QChar::isDigit(character)) {
        text += UChar32(U'0' + QChar::digitValue(character));
        return;
    }
    const auto* const key = std::ranges::find(missingKeys, character, &MissingKey::letter);
    if (key == std::end(missingKeys))
        text += UChar32(character);
    else
        text.append(key->typed.utf16(), int32_t(key->typed.size()));
}

void insertWords(const QString& text, QSet<QString>& terms)
{
    qsizetype wordStart = 0;
    const auto endWord = [&](qsizetype wordEnd, qsizetype nextStart) {
        if (wordEnd > wordStart)
            terms.insert(term(QStringView(text).sliced(wordStart, wordEnd - wordStart)));
        wordStart = nextStart;
    };
    bool wasWithoutBlanks = false;
    forEachCodePoint(text, [&](char32_t character, qsizetype start, qsizetype end) {
        const bool isPartOfWord = QChar::isLetterOrNumber(character) || QChar::isMark(character);
        const bool isNowWithoutBlanks = isWithoutBlanks(character);
        if (!isPartOfWord)
            endWord(start, end);
        else if (wasWithoutBlanks && !isNowWithoutBlanks)
            endWord(start, start);
        wasWithoutBlanks = isNowWithoutBlanks;
    });
    endWord(text.size(), text.size());
}

bool isSymbol(char32_t character)
{
    return QChar::isSymbol(character) || u_hasBinaryProperty(UChar32(character), UCHAR_EMOJI);
}

void insertSymbolsBetween(QStringView text, QSet<QString>& terms)
{
    const QList<qsizetype> boundaries = Characters::boundaries(text);
    for (qsizetype index = 1; index < boundaries.size(); ++index) {
        const qsizetype start = boundaries[index - 1];
        const QStringView character = text.sliced(start, boundaries[index] - start);
        bool hasSymbol = false;
        forEachCodePoint(character, [&](char32_t part, qsizetype, qsizetype) { hasSymbol |= isSymbol(part); });
        if (hasSymbol && !isASCII(character))
            terms.insert(term(character));
    }
}

// An emoji can be several code points, with an ASCII digit as the first of them. Finding out where characters end is
// slow, so it is done only from one ASCII character to the next, and only where there may be symbols.
void insertSymbols(const QString& text, QSet<QString>& terms)
{
    qsizetype partStart = 0;
    bool mayHaveSymbols = false;
    const auto endPart = [&](qsizetype partEnd) {
        if (mayHaveSymbols)
            insertSymbolsBetween(QStringView(text).sliced(partStart, partEnd - partStart), terms);
        partStart = partEnd;
        mayHaveSymbols = false;
    };
    forEachCodePoint(text, [&](char32_t character, qsizetype start, qsizetype) {
        if (character < 0x80)
            endPart(start);
        else
            mayHaveSymbols |= isSymbol(character) || (start == partStart + 1 && QChar::isMark(character));
    });
    endPart(text.size());
}

}

// Texts can be megabytes long, so each step writes a new one instead of moving the rest at every change.
QString foldedForSearch(const QString& text)
{
    if (isASCII(text))
        return text.toLower();
    UErrorCode status = U_ZERO_ERROR;
    const icu::Normalizer2* const compatible = icu::Normalizer2::getNFKDInstance(status);

    icu::UnicodeString caseless(QStringView(text).utf16(), int32_t(text.size()));
    icu::UnicodeString ordinary;
    forEachCodePoint(view(caseless.foldCase()), [&](char32_t character, qsizetype, qsizetype) {
        const icu::UnicodeString single = UChar32(character);
        ordinary += widthVariants().contains(UChar32(character)) ? compatible->normalize(single, status) : single;
    });
    icu::UnicodeString unmarked;
    forEachCodePoint(
        CanonicalText::decomposed(view(ordinary).toString()), [&](char32_t character, qsizetype, qsizetype) {
            if (!optionalMarks().contains(UChar32(character)))
                appendAsTyped(unmarked, character);
        });
    return CanonicalText::composed(view(unmarked).toString());
}

QStringList normalizedSearchTerms(const QList<std::optional<QString>>& texts)
{
    QSet<QString> terms;
    for (const std::optional<QString>& text : texts) {
        if (!text)
            continue;
        insertWords(foldedForSearch(*text), terms);
        if (!isASCII(*text))
            insertSymbols(CanonicalText::composed(*text), terms);
    }
    QStringList sorted(terms.begin(), terms.end());
    sorted.sort();
    return sorted;
}

bool isHalfSentence(const QString& term) { return isWithoutBlanks(term.toUcs4().front()); }
