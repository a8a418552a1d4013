#include "Ranking/LongTextRanker.h"

#include "Ranking/LauncherTextRanker.h"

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

// Each step takes all up to the next letter and gives nothing back, or a search in vain would never end.
QString letterByLetter(const QString& query)
{
    QString steps = u"\\A"_s;
    for (const char32_t letter : query.toUcs4()) {
        const QString wanted = letter == U' ' ? separators : QRegularExpression::escape(QString::fromUcs4(&letter, 1));
        steps += "[^"_L1 + wanted + "]*+["_L1 + wanted + u']';
    }
    return steps;
}

}

LongTextRanker::LongTextRanker(const QString& normalizedQuery) : m_query(normalizedQuery)
{
    if (m_query.isEmpty() || m_query.size() > longestPatternQuery)
        return;
    m_anywhere = pattern(inARow(m_query));
    m_atWordStart = pattern("(?<![^"_L1 + separators + "])"_L1 + inARow(m_query));
    m_letterByLetter = pattern(letterByLetter(m_query));
}

std::optional<int> LongTextRanker::score(const QString& text) const
{
    constexpr int asTheStart = 920, asTheStartOfAWord = 840, within = 760, asInitials = 620, letterByLetter = 360;

    const QStringView written = QStringView(text).trimmed();
    if (written.size() <= longestNormalizedText || m_anywhere.pattern().isEmpty())
        return LauncherTextRanker::Candidate(text).score(m_query);

    const auto has = [&text](const QRegularExpression& part) { return part.match(text).hasMatch(); };
    const QString start = written.first(longestNormalizedText).toString();
    const int scoreOfStart = LauncherTextRanker::Candidate(start).score(m_query).value_or(0);
    if (scoreOfStart >= asTheStart)
        return asTheStart;
    if (!m_query.contains(u' ') && has(m_atWordStart))
        return asTheStartOfAWord;
    if (has(m_anywhere))
        return within;
    if (scoreOfStart == asInitials)
        return asInitials;
    return has(m_letterByLetter) ? std::optional(letterByLetter) : std::nullopt;
}
