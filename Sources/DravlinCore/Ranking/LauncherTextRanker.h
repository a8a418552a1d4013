#pragma once

#include <QStringList>

#include <optional>

// How well a typed text fits a candidate, from 360 to 1000; no score means no match.
namespace LauncherTextRanker {

inline constexpr QLatin1StringView separators{"_-./\\:()[]"};
// Of a candidate whose title or alias is the query, whose title begins so, or a later word of it, and which has the
// query as a keyword.
inline constexpr int ofWholeName = 1000, ofTitleStart = 920, ofWordStart = 840, ofKeyword = 720;
// The score of a candidate that has the letters of the query in order, and not the query itself, is no higher.
inline constexpr int bestOfScattered = 560;

// Lower-cased, with single blanks in place of white space and of the separators.
QString normalizeForRanking(const QString& text);

// What finds a title in which it doesn't stand: any letters that lie there in this order, as those of "wifi" do in
// "Window: Left Third", or only those of an abbreviation, such as "lkscr" for "Lock Screen".
enum class Letters { inOrder, abbreviating };

// What one candidate is found by. Ranking runs for every candidate on every keystroke, so whoever searches a list keeps
// these: their texts are normalized and laid out for a single look.
class Candidate {
public:
    explicit Candidate(const QString& title, const QStringList& aliases = {}, const QStringList& keywords = {});
    static Candidate fromNormalized(const QString& title, const QStringList& aliases, const QStringList& keywords);

    // May leave out scores below the lowest one of interest, which saves time.
    std::optional<int> score(const QString& normalizedQuery, int lowest = 0) const;
    std::optional<int> score(const QString& normalizedQuery, Letters letters) const;
    // Whether the letters of a query with this score are there by chance, as those of "ref" and "free" in "Firefox".
    bool isByChance(const QString& normalizedQuery, int score) const;

    // The same in a third of the room, for whoever keeps very many and needs few of them at a time.
    QByteArray packed() const;
    static Candidate unpacked(QByteArrayView packed);

private:
    struct Ends {
        quint32 title = 0;
        quint32 aliases = 0;
        quint32 keywords = 0;
    };
    Candidate(const QString& texts, Ends ends);
    bool has(QStringView texts, QStringView part) const;

    QString m_texts; // each between line breaks, which no normalized text holds
    Ends m_ends;
    bool m_isPlain;
};

// For a single look at a candidate.
std::optional<int> score(
    const QString& query, const QString& candidate, const QStringList& aliases = {}, const QStringList& keywords = {});

// All four texts as normalizeForRanking gives them.
std::optional<int> scoreNormalized(const QString& normalizedQuery, const QString& normalizedCandidate,
    const QStringList& normalizedAliases = {}, const QStringList& normalizedKeywords = {});

}
