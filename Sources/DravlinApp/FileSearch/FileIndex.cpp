#include "FileSearch/FileIndex.h"

#include "FileSearch/BestFiles.h"
#include "FileSearch/FileStatus.h"
#include "Search/Paths.h"

#include <QStringBuilder>

#include <queue>

using namespace Qt::StringLiterals;

namespace {

// Sets of letters, and of letters that stand side by side. Some share a place.
quint64 lettersOf(QStringView text)
{
    quint64 letters = 0;
    for (const QChar letter : text)
        letters |= quint64(1) << (letter.unicode() % 64);
    return letters;
}

quint64 pairsOf(const QString& text)
{
    quint64 pairs = 0;
    for (qsizetype index = 1; index < text.size(); ++index)
        pairs |= quint64(1) << ((text[index - 1].unicode() * 37 + text[index].unicode()) % 64);
    return pairs;
}

// The score that a match must reach to be among the best so far.
class LowestOfBest {
public:
    explicit LowestOfBest(qsizetype limit) : m_limit(std::size_t(std::max<qsizetype>(limit, 1))) { }

    int score() const { return m_best.size() < m_limit ? 0 : m_best.top(); }
    bool admits(int score)
    {
        if (score < this->score())
            return false;
        m_best.push(score);
        if (m_best.size() > m_limit)
            m_best.pop();
        return true;
    }

private:
    std::size_t m_limit;
    std::priority_queue<int, std::vector<int>, std::greater<>> m_best;
};

}

void FileIndex::add(const FoundFile& file)
{
    if (m_folders.empty() || m_folders.back().path != file.folder) {
        const QString hint = LauncherTextRanker::normalizeForRanking(homeRelativePath(file.folder)) % u' ';
        m_folders.push_back({file.folder, hint, hint.front(), 0});
    }

    const FileNameParts parts(file.name);
    const QString normalizedName = LauncherTextRanker::normalizeForRanking(file.name);
    const QString normalizedBase = LauncherTextRanker::normalizeForRanking(parts.base);
    m_traits.push_back({lettersOf(normalizedName),
        pairsOf(u' ' % normalizedName % u'\n' % normalizedName % u'\n' % normalizedBase % u'\n')});
    const QByteArray candidate = LauncherTextRanker::Candidate(file.name, {parts.base}, parts.extension).packed();
    m_entries.push_back({file.modificationDate, quint32(m_names.size()), quint32(m_candidates.size()),
        quint16(file.name.size()), quint16(candidate.size()), file.isDirectory});
    m_names += file.name;
    m_candidates += candidate;
    m_folders.back().end = m_entries.size();
}

void FileIndex::finish(FolderWalk::End end)
{
    m_walkEnd = end;
    m_folders.shrink_to_fit();
    m_entries.shrink_to_fit();
    m_traits.shrink_to_fit();
    m_names.squeeze();
    m_candidates.squeeze();
}

FoundFile FileIndex::file(const Folder& folder, const Entry& entry) const
{
    return {folder.path, m_names.sliced(entry.nameStart, entry.nameSize), entry.isDirectory, entry.modificationDate};
}

LauncherTextRanker::Candidate FileIndex::candidate(const Entry& entry) const
{
    return LauncherTextRanker::Candidate::unpacked(
        QByteArrayView(m_candidates).sliced(entry.candidateStart, entry.candidateSize));
}

bool FileIndex::isCurrent(std::stop_token stop) const
{
    std::size_t index = 0;
    for (const Folder& folder : m_folders) {
        for (; index < folder.end && !stop.stop_requested(); ++index) {
            const Entry& entry = m_entries[index];
            if (entry.isDirectory && entry.modificationDate // else it is closed
                && modificationDate(file(folder, entry).path()) != entry.modificationDate)
                return false;
        }
    }
    return true;
}

QList<FileSearchMatch> FileIndex::search(const QString& searchText, qsizetype limit, std::stop_token stop) const
{
    struct Hit {
        int baseScore;
        QStringView fileName;
        const Folder* folder;
        const Entry& item;
        QStringView name() const { return fileName; }
    };
    const QString query = LauncherTextRanker::normalizeForRanking(searchText);
    // What a path that begins with the query earns, whatever the file's name.
    const int pathScore = LauncherTextRanker::scoreNormalized(query, u"\uFFFF"_s, {query + u"\uFFFF"_s}).value_or(0);
    const Date now = currentDate();

    // What a name must have to earn more than it does with the query scattered in it, in a word, at the beginning of a
    // word, and at its own.
    const auto scoreOf = [](const QString& name) {
        return LauncherTextRanker::scoreNormalized(u"ab"_s, name).value_or(0);
    };
    const std::pair<int, quint64> pairsAbove[] = {
        {scoreOf(u"a b"_s), pairsOf(query)},
        {scoreOf(u"cab"_s), pairsOf(u' ' % query)},
        {scoreOf(u"c ab"_s), pairsOf(u'\n' % query)},
        {scoreOf(u"abc"_s), pairsOf(query % u'\n')},
    };
    const auto traitsFor = [&, letters = lettersOf(query)](int score) {
        Traits traits{letters, 0};
        for (const auto& [most, pairs] : pairsAbove)
            traits.pairs |= score > most ? pairs : 0;
        return traits;
    };
    const int greatestBonus = relevance.bonus(true, now, now);

    std::vector<Hit> hits;
    LowestOfBest lowest(limit);
    Traits needed = traitsFor(0);
    std::size_t index = 0;
    for (const Folder& folder : m_folders) {
        const bool mayBePath = query.isEmpty() || folder.initial == query.front();
        const bool pathMayEndInName = mayBePath && query.startsWith(folder.normalizedHint);
        const bool pathFits = mayBePath && folder.normalizedHint.startsWith(query);
        for (; index < folder.end && !stop.stop_requested(); ++index) {
            if (!m_traits[index].include(needed) && !pathMayEndInName && !pathFits)
                continue;
            const Entry& entry = m_entries[index];
            const int bonus = relevance.bonus(entry.isDirectory, entry.modificationDate, now);
            std::optional<int> score;
            if (pathMayEndInName)
                score = textScore(searchText, file(folder, entry).item());
            else if (m_traits[index].include(traitsFor(lowest.score() - bonus)))
                score = candidate(entry).score(query, lowest.score() - bonus);
            if (pathFits)
                score = std::max(score.value_or(0), pathScore);
            if (!score || !lowest.admits(*score + bonus))
                continue;
            hits.push_back(
                {*score + bonus, QStringView(m_names).sliced(entry.nameStart, entry.nameSize), &folder, entry});
            needed = traitsFor(lowest.score() - greatestBonus);
        }
    }

    QList<FileSearchMatch> matches;
    for (const Hit& hit : bestFiles(hits, limit))
        matches.append({file(*hit.folder, hit.item).item(), hit.baseScore});
    return matches;
}

FileIndex FileIndexBuilder::build(const QStringList& roots, std::chrono::milliseconds longestTime, std::stop_token stop)
{
    const FolderWalk walk{.examinedFiles = 1'000'000, .time = longestTime, .deepestEnteredFolder = 32};
    FileIndex index;
    index.finish(walk.run(roots, stop, [&](const FoundFile& file) { index.add(file); }));
    return index;
}
