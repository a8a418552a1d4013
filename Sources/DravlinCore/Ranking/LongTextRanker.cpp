#include "Ranking/LongTextRanker.h"

#include "Ranking/LauncherTextRanker.h"
#include "Text/UsualSigns.h"

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype longestNormalizedText = 8192;
constexpr qsizetype longestPatternQuery = 500; // patterns have a limit, and nobody types as much

const QString separators = "\\s"_L1 + QRegularExpression::escape(LauncherTextRanker::separators);

QRegularExpression pattern(const QString& text)
{
    return QRegularExpression(
        text, QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
}

QString inARow(const QString& query)
{
    QStringList words;
    for (const QString& word : query.split(u' '))
        words.append(QRegularExpression::escape(word));
    return words.join(u'[' + separators + "]+"_L1);
}

// Whatever isn't ASCII may be written in other ways, and these two often stand for "’" or "“".
QByteArray longestPlainPart(const QString& query)
{
    const auto isPlain = [](char byte) { return quint8(byte) < 0x80 && byte != '\'' && byte != '"'; };
    QByteArray longest;
    for (const QByteArray& part : query.toUtf8().split(' ')) {
        qsizetype start = 0;
        for (qsizetype end = 0; end <= part.size(); ++end) {
            if (end < part.size() && isPlain(part[end]))
                continue;
            if (end - start > longest.size())
                longest = part.sliced(start, end - start);
            start = end + 1;
        }
    }
    return longest;
}

// As LauncherTextRanker does with its candidates: without branches, many places are compared at once.
bool mayHave(QByteArrayView text, const QByteArray& part)
{
    if (part.isEmpty())
        return true;
    constexpr char caseBit = 0x20;
    const qsizetype last = part.size() - 1;
    const qsizetype middle = last / 2;
    const auto caseless = [](char letter) { return char(letter | caseBit); };
    const char firstLetter = caseless(part.front());
    const char middleLetter = caseless(part[middle]);
    const char lastLetter = caseless(part.back());
    const char* const letters = text.data();
    char found = 0;
    for (qsizetype index = 0; index < text.size() - last; ++index)
        found = char(found
            | ((caseless(letters[index]) == firstLetter) & (caseless(letters[index + middle]) == middleLetter)
                & (caseless(letters[index + last]) == lastLetter)));
    return found != 0;
}

// In place of plain letters there may be the wide ones of Japanese texts, which begin so, and the two Turkish i.
bool mayHaveOthersForPlain(QByteArrayView text)
{
    // The last three begin the digits of Arabic, Persian and Indic texts.
    for (const auto& other : {"\xEF\xBC"_ba, "\xEF\xBD"_ba, "ı"_ba, "İ"_ba, "\xD9"_ba, "\xDB"_ba, "\xE0"_ba}) {
        if (text.contains(other.front()) && mayHave(text, other)) // most texts need only the first look, a quick one
            return true;
    }
    return false;
}

// The nearest place that is no middle of a character.
qsizetype characterStart(QByteArrayView text, qsizetype place)
{
    while (place > 0 && place < text.size() && (quint8(text[place]) & 0xC0) == 0x80)
        --place;
    return place;
}

}

LongTextRanker::LongTextRanker(const QString& normalizedQuery)
    : m_query(normalizedQuery), m_plainPart(longestPlainPart(normalizedQuery))
{
    if (m_query.isEmpty() || m_query.size() > longestPatternQuery)
        return;
    m_anywhere = pattern(inARow(m_query));
    m_atWordStart = pattern("(?<![^"_L1 + separators + "])"_L1 + inARow(m_query));
}

std::optional<int> LongTextRanker::score(const QString& text) const
{
    return QStringView(text).trimmed().size() <= longestNormalizedText
        ? LauncherTextRanker::Candidate(text).score(m_query)
        : scoreUtf8(text.toUtf8());
}

std::optional<int> LongTextRanker::scoreUtf8(QByteArrayView text) const
{
    constexpr int asTheStart = 920, asTheStartOfAWord = 840, within = 760, asInitials = 620;

    const QByteArrayView written = text.trimmed();
    if (written.size() <= longestNormalizedText || m_anywhere.pattern().isEmpty())
        return LauncherTextRanker::Candidate(QString::fromUtf8(written)).score(m_query);

    constexpr qsizetype mostBytesOfAUnit = 3;
    const qsizetype startSize = std::min(written.size(), mostBytesOfAUnit * longestNormalizedText);
    const QString start = QString::fromUtf8(written.first(characterStart(written, startSize)));
    const int scoreOfStart =
        LauncherTextRanker::Candidate(start.left(longestNormalizedText)).score(m_query).value_or(0);
    if (scoreOfStart >= asTheStart)
        return asTheStart;
    if (!m_query.contains(u' ') && has(written, m_atWordStart))
        return asTheStartOfAWord;
    if (has(written, m_anywhere))
        return within;
    return scoreOfStart == asInitials ? std::optional(asInitials) : std::nullopt;
}

// Most parts of a text are passed over at a glance, and the others are small enough to stay in the processor's cache.
bool LongTextRanker::has(QByteArrayView text, const QRegularExpression& pattern) const
{
    constexpr qsizetype partSize = 16'384, overlap = 2'048; // for what begins in one part and ends in the next
    for (qsizetype start = 0; start < text.size(); start += partSize) {
        const qsizetype partStart = characterStart(text, std::max<qsizetype>(start - overlap, 0));
        const qsizetype partEnd = characterStart(text, std::min(start + partSize, text.size()));
        const QByteArrayView part = text.sliced(partStart, partEnd - partStart);
        if (!mayHave(part, m_plainPart) && !mayHaveOthersForPlain(part))
            continue;
        const QString letters = withUsualSigns(QString::fromUtf8(part));
        // The first character only tells whether a word begins behind it.
        const qsizetype offset = partStart == 0 ? 0 : letters.front().isHighSurrogate() ? 2 : 1;
        if (pattern.match(letters, offset).hasMatch())
            return true;
    }
    return false;
}
