#include "Clipboard/ClipboardSearchTerms.h"

#include "Base/CanonicalText.h"
#include "Base/Characters.h"

#include <QSet>

#include <unicode/translit.h>
#include <unicode/uchar.h>

#include <algorithm>

namespace {

constexpr qsizetype maximumCharactersOfWord = 128;

bool isASCII(QStringView text)
{
    return std::all_of(text.begin(), text.end(), [](QChar unit) { return unit.unicode() < 0x80; });
}

// Takes off the marks that people leave out when they search: accents, vowel points, joiners and variation selectors.
// The vowel signs of Indic and Thai words belong to their scripts and stay, as do the two marks that turn one kana into
// another. No other character is replaced by a similar one, but for its full-width and half-width forms.
const icu::Transliterator& markRemoval()
{
    static const icu::Transliterator* const removal = [] {
        const icu::UnicodeString rules(u"NFD; [[:dt=wide:][:dt=narrow:]] NFKD;"
                                       u"[[:sc=Inherited:] [[:sc=Hebrew:] & [:Mn:]] - [\\u3099 \\u309A]] Remove; NFC");
        UErrorCode status = U_ZERO_ERROR;
        UParseError position;
        const auto* created = icu::Transliterator::createInstance(rules, UTRANS_FORWARD, position, status);
        if (U_FAILURE(status))
            qFatal("ICU cannot remove accents: %s", u_errorName(status));
        return created;
    }();
    return *removal;
}

QString folded(const QString& text)
{
    if (isASCII(text))
        return text.toLower();
    icu::UnicodeString folded(QStringView(text).utf16(), int32_t(text.size()));
    markRemoval().transliterate(folded.foldCase());
    return QString::fromUtf16(folded.getBuffer(), folded.length());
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

void insertWords(const QString& text, QSet<QString>& terms)
{
    qsizetype wordStart = 0;
    const auto endWord = [&](qsizetype wordEnd) {
        if (wordEnd > wordStart)
            terms.insert(Characters::first(text.sliced(wordStart, wordEnd - wordStart), maximumCharactersOfWord));
    };
    forEachCodePoint(text, [&](char32_t character, qsizetype start, qsizetype end) {
        if (QChar::isLetterOrNumber(character) || QChar::isMark(character))
            return;
        endWord(start);
        wordStart = end;
    });
    endWord(text.size());
}

bool isSymbol(char32_t character)
{
    return QChar::isSymbol(character) || u_hasBinaryProperty(UChar32(character), UCHAR_EMOJI);
}

// An emoji can be several code points, even with an ASCII digit among them; only finding them all is slow.
void insertSymbols(const QString& text, QSet<QString>& terms)
{
    bool mayHaveSymbols = false;
    forEachCodePoint(text, [&](char32_t character, qsizetype, qsizetype) {
        mayHaveSymbols |= character >= 0x80 && (isSymbol(character) || QChar::isMark(character));
    });
    if (!mayHaveSymbols)
        return;
    const QList<qsizetype> boundaries = Characters::boundaries(text);
    for (qsizetype index = 1; index < boundaries.size(); ++index) {
        const qsizetype start = boundaries[index - 1];
        const QStringView character = QStringView(text).sliced(start, boundaries[index] - start);
        bool hasSymbol = false;
        forEachCodePoint(character, [&](char32_t part, qsizetype, qsizetype) { hasSymbol |= isSymbol(part); });
        if (hasSymbol && !isASCII(character))
            terms.insert(character.toString());
    }
}

}

QStringList normalizedSearchTerms(const QList<std::optional<QString>>& texts)
{
    QSet<QString> terms;
    for (const std::optional<QString>& text : texts) {
        if (!text)
            continue;
        insertWords(folded(*text), terms);
        if (!isASCII(*text))
            insertSymbols(CanonicalText::composed(*text), terms);
    }
    QStringList sorted(terms.begin(), terms.end());
    sorted.sort();
    return sorted;
}
