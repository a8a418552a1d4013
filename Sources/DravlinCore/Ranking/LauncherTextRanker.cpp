#include "Ranking/LauncherTextRanker.h"

#include "Ranking/QueryNormalizer.h"
#include "Text/CanonicalText.h"
#include "Text/Characters.h"
#include "Text/PlainLatin.h"

#include <QStringBuilder>
#include <QStringTokenizer>

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

namespace {

constexpr int lossPerCharacter = 3;
constexpr int scoreWithoutOneLetter =
    LauncherTextRanker::bestOfScattered - lossPerCharacter; // "new ote" is a typing mistake

// Asked of every letter of every note.
bool isSeparator(QChar unit)
{
    static constexpr auto isSeparating = [] {
        std::array<bool, 128> table{};
        for (const char separator : LauncherTextRanker::separators)
            table[std::size_t(separator)] = true;
        return table;
    }();
    return unit.unicode() < isSeparating.size() && isSeparating[unit.unicode()];
}

// Most candidates end here. The loop has no branches, so the compiler lets it compare many places at once.
bool mayHave(QStringView texts, QStringView part)
{
    const qsizetype last = part.size() - 1;
    const qsizetype middle = last / 2;
    const char16_t firstUnit = part.front().unicode();
    const char16_t middleUnit = part[middle].unicode();
    const char16_t lastUnit = part.back().unicode();
    const char16_t* const units = texts.utf16();
    char16_t found = 0;
    for (qsizetype index = 0; index < texts.size() - last; ++index)
        found |=
            (units[index] == firstUnit) & (units[index + middle] == middleUnit) & (units[index + last] == lastUnit);
    return found != 0;
}

bool isSubsequence(QStringView part, QStringView text, bool isPlain)
{
    auto next = part.begin();
    for (auto unit = text.begin(); unit != text.end() && next != part.end(); ++unit)
        next += *unit == *next;
    if (next != part.end() || isPlain)
        return next == part.end();

    qsizetype end = 0;
    for (const QString& character : Characters::split(part.toString())) {
        const qsizetype start = Characters::indexOf(text, character, end);
        if (start < 0)
            return false;
        end = start + character.size();
    }
    return true;
}

// Whether it takes each word that it uses from the beginning on.
bool isAbbreviation(const QString& query, QStringView title)
{
    const QString letters = QString(query).remove(u' ');
    std::vector<bool> endsWord(std::size_t(letters.size() + 1)); // where the next word may go on
    endsWord.front() = true;
    for (const QStringView word : title.tokenize(u' ', Qt::SkipEmptyParts)) {
        for (qsizetype start = letters.size() - 1; start >= 0; --start) { // backwards, or a word would be used twice
            if (!endsWord[std::size_t(start)] || letters[start] != word.front())
                continue;
            qsizetype next = start;
            for (const QChar letter : word) {
                if (next < letters.size() && letter == letters[next])
                    endsWord[std::size_t(++next)] = true;
            }
        }
    }
    return endsWord.back();
}

// What the text is longer than the query lowers the score, down to a floor. There is no need to count further.
int subsequenceScore(QStringView query, QStringView text)
{
    constexpr int greatestLoss = 200;
    const qsizetype queryLength = Characters::count(query);
    const qsizetype counted = Characters::offset(text, queryLength + greatestLoss / lossPerCharacter + 1);
    const qsizetype surplus = std::max<qsizetype>(Characters::count(text.first(counted)) - queryLength, 0);
    return LauncherTextRanker::bestOfScattered - std::min(lossPerCharacter * int(surplus), greatestLoss);
}

QStringList normalizedAll(const QStringList& texts)
{
    QStringList normalized;
    for (const QString& text : texts)
        normalized.append(LauncherTextRanker::normalizeForRanking(text));
    return normalized;
}

}

QString LauncherTextRanker::normalizeForRanking(const QString& text)
{
    QString spaced = QueryNormalizer::lowerCased(text); // first, since it makes separators of wide ones
    std::replace_if(spaced.begin(), spaced.end(), isSeparator, u' ');
    return spaced.simplified();
}

LauncherTextRanker::Candidate::Candidate(const QString& title, const QStringList& aliases, const QStringList& keywords)
    : Candidate(fromNormalized(normalizeForRanking(title), normalizedAll(aliases), normalizedAll(keywords)))
{
}

LauncherTextRanker::Candidate LauncherTextRanker::Candidate::fromNormalized(
    const QString& title, const QStringList& aliases, const QStringList& keywords)
{
    QString initials;
    for (const QStringView word : QStringView(title).tokenize(u' ', Qt::SkipEmptyParts))
        initials += word.first(Characters::offset(word, 1));

    const QString allAliases = aliases.join(u'\n');
    const QString allKeywords = keywords.join(u'\n');
    Ends ends;
    ends.title = quint32(1 + title.size());
    ends.aliases = quint32(ends.title + 1 + allAliases.size());
    ends.keywords = quint32(ends.aliases + 1 + allKeywords.size());
    // In one step, so that it takes no more memory than it needs.
    return {
        u'\n' % title % u'\n' % allAliases % u'\n' % allKeywords % u'\n' % CanonicalText::composed(initials) % u'\n',
        ends};
}

LauncherTextRanker::Candidate::Candidate(const QString& texts, Ends ends)
    : m_texts(texts), m_ends(ends), m_isPlain(isPlainLatin(texts))
{
}

QByteArray LauncherTextRanker::Candidate::packed() const
{
    return QByteArray(reinterpret_cast<const char*>(&m_ends), sizeof m_ends) + m_texts.toUtf8();
}

LauncherTextRanker::Candidate LauncherTextRanker::Candidate::unpacked(QByteArrayView packed)
{
    Ends ends;
    std::memcpy(&ends, packed.data(), sizeof ends);
    return {QString::fromUtf8(packed.sliced(sizeof ends)), ends};
}

std::optional<int> LauncherTextRanker::Candidate::score(const QString& query, int lowest) const
{
    if (query.isEmpty())
        return 100;
    const QStringView title = QStringView(m_texts).sliced(1, m_ends.title - 1);
    if (title.isEmpty())
        return std::nullopt;

    if (mayHave(m_texts, query)) {
        const auto between = [this](qsizetype start, qsizetype end) {
            return QStringView(m_texts).sliced(start, end - start + 1);
        };
        const QStringView titleAndAliases = between(0, m_ends.aliases);
        const QStringView aliases = between(m_ends.title, m_ends.aliases);
        const QStringView keywords = between(m_ends.aliases, m_ends.keywords);
        const QStringView initials = between(m_ends.keywords, m_texts.size() - 1);
        const QString wholeText = u'\n' % query % u'\n';
        const QStringView textStart = QStringView(wholeText).chopped(1);

        if (has(titleAndAliases, wholeText))
            return LauncherTextRanker::ofWholeName;
        if (has(between(0, m_ends.title), textStart))
            return LauncherTextRanker::ofTitleStart;
        if (has(aliases, textStart))
            return 880;
        if (lowest > LauncherTextRanker::ofWordStart)
            return std::nullopt;
        if (!query.contains(u' ') && has(title, QString(u' ' % query)))
            return LauncherTextRanker::ofWordStart;
        if (has(title, query))
            return 760;
        if (has(keywords, wholeText))
            return LauncherTextRanker::ofKeyword;
        if (has(keywords, query))
            return 650;
        if (has(initials, textStart))
            return 620;
    }
    return lowest <= LauncherTextRanker::bestOfScattered && isSubsequence(query, title, m_isPlain)
        ? std::optional(subsequenceScore(query, title))
        : std::nullopt;
}

std::optional<int> LauncherTextRanker::Candidate::score(const QString& query, Letters letters) const
{
    const auto score = this->score(query);
    if (letters == Letters::inOrder || !score || *score >= scoreWithoutOneLetter || query.isEmpty())
        return score;
    return isAbbreviation(query, QStringView(m_texts).sliced(1, m_ends.title - 1)) ? score : std::nullopt;
}

bool LauncherTextRanker::Candidate::isByChance(const QString& query, int score) const
{
    constexpr qsizetype longestAbbreviation = 3;
    if (score <= LauncherTextRanker::bestOfScattered)
        return score < scoreWithoutOneLetter && query.size() > longestAbbreviation;
    const bool mayRunTogether = !m_isPlain; // the words, as in Chinese
    return !mayRunTogether && !has(m_texts, QString(u'\n' % query)) && !has(m_texts, QString(u' ' % query));
}

bool LauncherTextRanker::Candidate::has(QStringView texts, QStringView part) const
{
    return mayHave(texts, part) && (m_isPlain ? texts.contains(part) : Characters::indexOf(texts, part) >= 0);
}

std::optional<int> LauncherTextRanker::score(
    const QString& query, const QString& candidate, const QStringList& aliases, const QStringList& keywords)
{
    return Candidate(candidate, aliases, keywords).score(normalizeForRanking(query));
}

std::optional<int> LauncherTextRanker::scoreNormalized(const QString& normalizedQuery,
    const QString& normalizedCandidate, const QStringList& normalizedAliases, const QStringList& normalizedKeywords)
{
    return Candidate::fromNormalized(normalizedCandidate, normalizedAliases, normalizedKeywords).score(normalizedQuery);
}
