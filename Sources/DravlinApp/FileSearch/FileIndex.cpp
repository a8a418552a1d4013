#include "FileSearch/FileIndex.h"

#include "FileSearch/BestFiles.h"

#include <QStringBuilder>

#include <queue>

using namespace Qt::StringLiterals;

namespace {

using Traits = IndexedFolder::Traits;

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

FileIndex::FileIndex(std::vector<Part> parts, FolderWalk::End walkEnd) : m_parts(std::move(parts)), m_walkEnd(walkEnd)
{
    m_parts.shrink_to_fit();
    m_outlines.reserve(m_parts.size());
    m_places.reserve(qsizetype(m_parts.size()));
    std::size_t end = 0;
    for (const Part& part : m_parts) {
        m_places.insert(part.folder->path(), m_outlines.size());
        end += part.folder->entries().size();
        m_outlines.push_back({part.folder->normalizedHint().front(), end});
    }
    m_traits.reserve(end);
    for (const Part& part : m_parts)
        m_traits.insert(m_traits.end(), part.folder->traits().begin(), part.folder->traits().end());
}

auto FileIndex::partOf(const QString& folder) const -> const Part*
{
    const auto place = m_places.constFind(folder);
    return place == m_places.constEnd() ? nullptr : &m_parts[*place];
}

bool FileIndex::findsTheSameAs(const FileIndex& former) const
{
    QSet<const IndexedFolder*> known;
    for (const Part& part : former.m_parts)
        known.insert(part.folder.get());
    const auto isKnown = [&](const Part& part) { return known.contains(part.folder.get()); };
    return m_walkEnd == former.m_walkEnd && m_parts.size() == former.m_parts.size()
        && std::ranges::all_of(m_parts, isKnown);
}

QList<FileSearchMatch> FileIndex::search(const QString& searchText, qsizetype limit, std::stop_token stop) const
{
    struct Hit {
        int baseScore;
        const IndexedFolder& folder;
        const IndexedFolder::Entry& item;
        QStringView name() const { return folder.name(item); }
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
        {scoreOf(u"a b"_s), IndexedFolder::pairsOf(query)},
        {scoreOf(u"cab"_s), IndexedFolder::pairsOf(u' ' % query)},
        {scoreOf(u"c ab"_s), IndexedFolder::pairsOf(u'\n' % query)},
        {scoreOf(u"abc"_s), IndexedFolder::pairsOf(query % u'\n')},
    };
    const auto traitsFor = [&, letters = IndexedFolder::lettersOf(query)](int score) {
        Traits traits{letters, 0};
        for (const auto& [most, pairs] : pairsAbove)
            traits.pairs |= score > most ? pairs : 0;
        return traits;
    };
    const int greatestBonus = relevance.bonus(true, now, now);

    std::vector<Hit> hits;
    LowestOfBest lowest(limit);
    Traits needed = traitsFor(0);
    std::size_t start = 0;
    for (std::size_t place = 0; place < m_parts.size(); ++place) {
        const IndexedFolder& folder = *m_parts[place].folder;
        const auto [initial, end] = m_outlines[place];
        const bool mayBePath = query.isEmpty() || initial == query.front();
        const bool pathMayEndInName = mayBePath && query.startsWith(folder.normalizedHint());
        const bool pathFits = mayBePath && folder.normalizedHint().startsWith(query);
        for (std::size_t index = start; index < end && !stop.stop_requested(); ++index) {
            const Traits& traits = m_traits[index];
            if (!traits.include(needed) && !pathMayEndInName && !pathFits)
                continue;
            const IndexedFolder::Entry& entry = folder.entries()[index - start];
            const int bonus = relevance.bonus(entry.isDirectory, entry.modificationDate, now);
            std::optional<int> score;
            if (pathMayEndInName)
                score = textScore(searchText, folder.file(entry).item());
            else if (traits.include(traitsFor(lowest.score() - bonus)))
                score = folder.candidate(entry).score(query, lowest.score() - bonus);
            if (pathFits)
                score = std::max(score.value_or(0), pathScore);
            if (!score || !lowest.admits(*score + bonus))
                continue;
            hits.push_back({*score + bonus, folder, entry});
            needed = traitsFor(lowest.score() - greatestBonus);
        }
        start = end;
    }

    QList<FileSearchMatch> matches;
    for (const Hit& hit : bestFiles(hits, limit))
        matches.append({hit.folder.file(hit.item).item(), hit.baseScore});
    return matches;
}

QList<FileSearchMatch> FileIndex::matchesAmong(const QStringList& paths, const QString& searchText) const
{
    const Date now = currentDate();
    QList<FileSearchMatch> matches;
    for (const QString& path : paths) {
        const FoundFile named = FoundFile::at(path);
        const auto score = textScore(searchText, named.item());
        const Part* const part = score ? partOf(named.folder) : nullptr;
        if (!part)
            continue;
        const IndexedFolder& folder = *part->folder;
        const auto entry = std::ranges::find(
            folder.entries(), QStringView(named.name), [&](const auto& other) { return folder.name(other); });
        if (entry != folder.entries().end())
            matches.append({folder.file(*entry).item(),
                *score + relevance.bonus(entry->isDirectory, entry->modificationDate, now)});
    }
    return matches;
}
