#include "FileSearch/FileIndex.h"

#include "FileSearch/FileRelevance.h"
#include "Search/BestMatches.h"
#include "Search/Paths.h"

#include <QStringBuilder>

#include <queue>

using namespace Qt::StringLiterals;

namespace {

constexpr FileRelevance relevance{.folder = 18, .file = -4};

// A set of letters, in which some share a place.
quint64 lettersOf(QStringView text)
{
    quint64 letters = 0;
    for (const QChar letter : text)
        letters |= quint64(1) << (letter.unicode() % 64);
    return letters;
}

quint8 initialOf(QStringView text) { return text.isEmpty() ? 0 : text.front().cell(); }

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
    if (m_folders.empty() || m_folders.back().path != file.folder)
        m_folders.push_back(
            {file.folder, LauncherTextRanker::normalizeForRanking(homeRelativePath(file.folder)) % u' ', 0});

    const FileNameParts parts(file.name);
    const QString normalizedName = LauncherTextRanker::normalizeForRanking(file.name);
    m_letters.push_back(lettersOf(normalizedName));
    m_entries.push_back({LauncherTextRanker::Candidate(file.name, {parts.base}, parts.extension), file.modificationDate,
        quint32(m_names.size()), quint16(file.name.size()), file.isDirectory, initialOf(normalizedName)});
    m_names += file.name;
    m_folders.back().end = m_entries.size();
}

void FileIndex::squeeze()
{
    m_folders.shrink_to_fit();
    m_entries.shrink_to_fit();
    m_letters.shrink_to_fit();
    m_names.squeeze();
}

FoundFile FileIndex::file(const Folder& folder, const Entry& entry) const
{
    return {folder.path, m_names.sliced(entry.nameStart, entry.nameSize), entry.isDirectory, entry.modificationDate};
}

QList<FileSearchMatch> FileIndex::search(const QString& searchText, qsizetype limit, std::stop_token stop) const
{
    struct Hit {
        int baseScore;
        QStringView fileName;
        const Folder* folder;
        const Entry* entry;
        QStringView name() const { return fileName; }
    };
    const QString query = LauncherTextRanker::normalizeForRanking(searchText);
    const quint64 letters = lettersOf(query);
    // What a path that begins with the query earns, whatever the file's name.
    const int pathScore = LauncherTextRanker::scoreNormalized(query, u"\uFFFF"_s, {query + u"\uFFFF"_s}).value_or(0);
    // The most that a name earns if it begins otherwise. Two letters are somewhere in half of all names.
    const int innerScore = LauncherTextRanker::scoreNormalized(u"b"_s, u"a b"_s).value_or(0);
    const quint8 initial = initialOf(query);
    const Date now = currentDate();

    std::vector<Hit> hits;
    LowestOfBest lowest(limit);
    std::size_t index = 0;
    for (const Folder& folder : m_folders) {
        const bool pathMayEndInName = query.startsWith(folder.normalizedHint);
        const bool pathFits = folder.normalizedHint.startsWith(query);
        for (; index < folder.end && !stop.stop_requested(); ++index) {
            if ((m_letters[index] & letters) != letters && !pathMayEndInName && !pathFits)
                continue;
            const Entry& entry = m_entries[index];
            const int bonus = relevance.bonus(entry.isDirectory, entry.modificationDate, now);
            const int needed = lowest.score() - bonus;
            std::optional<int> score;
            if (pathMayEndInName)
                score = textScore(searchText, file(folder, entry).item());
            else if (entry.initial == initial || needed <= innerScore)
                score = entry.candidate.score(query, needed);
            if (pathFits)
                score = std::max(score.value_or(0), pathScore);
            if (score && lowest.admits(*score + bonus))
                hits.push_back(
                    {*score + bonus, QStringView(m_names).sliced(entry.nameStart, entry.nameSize), &folder, &entry});
        }
    }

    QList<FileSearchMatch> matches;
    for (const Hit& hit : bestMatches(hits, limit))
        matches.append({file(*hit.folder, *hit.entry).item(), hit.baseScore});
    return matches;
}

FileIndex FileIndexBuilder::build(const QStringList& roots, std::stop_token stop)
{
    constexpr FolderWalk walk{.examinedFiles = 220'000, .time = std::chrono::seconds(5), .deepestEnteredFolder = 32};
    FileIndex index;
    walk.run(roots, stop, [&](const FoundFile& file) { index.add(file); });
    index.squeeze();
    return index;
}
