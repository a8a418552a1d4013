#include "FileSearch/FileSearchProvider.h"

#include "FileSearch/BestFiles.h"
#include "FileSearch/BoundedFileFallbackSearch.h"
#include "FileSearch/FileIndexBuilder.h"
#include "FileSearch/SystemFileSearch.h"
#include "Search/Paths.h"

#include "Background/DetachedCall.h"
#include "Background/Pause.h"
#include "Ranking/QueryNormalizer.h"
#include "Text/Characters.h"

#include <future>

using namespace std::chrono_literals;

namespace {

// The best match is good enough to do without the desktop's index.
constexpr int strongScore = 740;
// Else whoever types would have all folders looked at again and again, and those that never come to rest, such as a
// compiler's, would keep a processor busy.
constexpr std::chrono::steady_clock::duration shortestRest = 2s;
constexpr int restPerWork = 4;
// Nothing is cached yet after login. Whoever reads for longer than this, as from a server that is far away, stops.
constexpr std::chrono::seconds longestWalkOfAll = 160s;

QStringList standardized(const QStringList& paths)
{
    QStringList standardized;
    for (const QString& path : paths)
        standardized.append(standardizedPath(path));
    standardized.removeDuplicates();
    return standardized;
}

// Each path once, with the higher of its scores.
QList<FileSearchMatch> merged(const QList<FileSearchMatch>& some, const QList<FileSearchMatch>& others, qsizetype limit)
{
    QMap<QString, FileSearchMatch> matches;
    for (const FileSearchMatch& match : some + others) {
        const auto known = matches.constFind(match.item.path);
        if (known == matches.constEnd() || known->baseScore < match.baseScore)
            matches.insert(match.item.path, match);
    }
    return bestFiles(matches.values(), limit);
}

}

FileSearchProvider::FileSearchProvider() = default;

FileSearchProvider::FileSearchProvider(const QStringList& roots, std::chrono::milliseconds firstWalk)
    : m_fixedRoots(standardized(roots)), m_firstWalk(firstWalk)
{
}

FileSearchProvider::~FileSearchProvider()
{
    const std::lock_guard lock(m_mutex);
    m_isEnding = true;
    m_build.request_stop();
}

QList<FileSearchLocation> FileSearchProvider::searchLocations() const
{
    if (!m_fixedRoots)
        return m_locations.locations();
    QList<FileSearchLocation> locations;
    for (const QString& root : *m_fixedRoots)
        locations.append({root, FileSearchLocation::Source::user});
    return locations;
}

FileSearchProvider::Reach FileSearchProvider::reach() const
{
    const std::lock_guard lock(m_mutex);
    if (!m_built)
        return Reach::stillReading;
    switch (m_built->index.walkEnd()) {
    case FolderWalk::End::everythingFound:
        return Reach::everything;
    case FolderWalk::End::tooManyFiles:
        return Reach::tooManyFiles;
    case FolderWalk::End::outOfTime:
        return m_built->mayGrow() ? Reach::stillReading : Reach::tooSlow;
    }
    Q_UNREACHABLE();
}

QStringList FileSearchProvider::roots() const { return m_fixedRoots ? *m_fixedRoots : m_locations.roots(); }

QList<FileSearchMatch> FileSearchProvider::search(
    const QString& query, qsizetype limit, std::stop_token stop, const QStringList& filesInUse)
{
    primeIndex(); // from the first character on, so that new files are in it by the time their name is typed
    if (Characters::count(QueryNormalizer::normalize(query)) < fewestCharacters)
        return {};

    const QStringList roots = this->roots();
    const auto askDesktop = [&] {
        return m_fixedRoots ? QList<FileSearchMatch>() : SystemFileSearch::search(query, roots, limit, stop);
    };
    QList<FileSearchMatch> matches, inUse;
    if (const auto built = builtFor(roots); built && !built->index.isEmpty()) {
        inUse = built->index.matchesAmong(filesInUse, query);
        matches = built->index.search(query, limit, stop);
        if (matches.isEmpty() || matches.first().baseScore < strongScore)
            matches = merged(askDesktop(), matches, limit);
    } else {
        auto known = std::async(std::launch::async, askDesktop);
        const auto found = BoundedFileFallbackSearch::scan(query, roots, limit, stop);
        inUse = SystemFileSearch::matchesAmong(filesInUse, query, roots, filesInUse.size(), FileIndex::relevance);
        matches = merged(known.get(), found, limit);
    }
    if (!inUse.isEmpty())
        matches = merged(matches, inUse, matches.size() + inUse.size());
    return stop.stop_requested() ? QList<FileSearchMatch>() : matches;
}

std::shared_ptr<const FileSearchProvider::Built> FileSearchProvider::builtFor(const QStringList& roots) const
{
    const std::lock_guard lock(m_mutex);
    const bool fits =
        m_built && std::is_permutation(roots.begin(), roots.end(), m_built->roots.begin(), m_built->roots.end());
    return fits ? m_built : nullptr;
}

bool FileSearchProvider::Built::mayGrow() const
{
    return index.walkEnd() == FolderWalk::End::outOfTime && longestWalk < longestWalkOfAll;
}

void FileSearchProvider::primeIndex()
{
    m_readAgainBefore = FileIndex::Clock::now() - 10min;
    beginUpdate();
}

void FileSearchProvider::beginUpdate()
{
    const std::lock_guard lock(m_mutex);
    if (m_build.stop_possible() || m_isEnding)
        return;
    m_build = std::stop_source();
    m_background.start([this, build = m_build] { update(build); });
}

void FileSearchProvider::update(std::stop_source build)
{
    using Clock = std::chrono::steady_clock;
    const auto rest = std::chrono::ceil<std::chrono::milliseconds>(m_restsUntil.load() - Clock::now());
    if (builtFor(roots()) && !pause(rest, build.get_token()))
        return; // another build has taken over
    const QStringList roots = this->roots();
    if (renew(roots, builtFor(roots), m_longestWalk, build))
        Q_EMIT indexChanged();
}

void FileSearchProvider::rebuildIndex(std::stop_token stop)
{
    const QStringList roots = this->roots();
    std::stop_source build;
    {
        const std::lock_guard lock(m_mutex);
        m_build.request_stop();
        m_build = build;
        m_built.reset();
    }
    const std::stop_callback cancel(stop, [&] { build.request_stop(); });
    renew(roots, nullptr, m_firstWalk, build); // somebody is waiting
}

bool FileSearchProvider::renew(const QStringList& roots, const std::shared_ptr<const Built>& former,
    std::chrono::milliseconds longestWalk, std::stop_source build)
{
    constexpr auto patience = 25s; // with a disk that goes just now; the next time it is passed over
    const auto start = std::chrono::steady_clock::now();
    const auto readAgainBefore = m_readAgainBefore.load();
    const auto read = [=, stop = build.get_token()] {
        return std::make_shared<const Built>(
            FileIndexBuilder::build(roots, longestWalk, stop, former ? &former->index : nullptr, readAgainBefore),
            roots, longestWalk);
    };
    auto outcome = outcomeUnlessStopped(read, build.get_token(), start + longestWalk + patience);
    const auto built = outcome ? outcome->get() : nullptr;
    const auto end = std::chrono::steady_clock::now();

    const bool isPart = built && built->mayGrow();
    const std::size_t formerSize = former ? former->index.size() : 0;
    // What was found with a warm cache is still there when the disk is slow again.
    const bool isWorse = !built || (isPart && built->index.size() < formerSize);
    const bool isNew = !isWorse && !(former && built->index.findsTheSameAs(former->index));
    const bool isFirstReading = !former || former->mayGrow(); // which nobody has to do again
    m_restsUntil =
        end + (isFirstReading ? (end - start) / restPerWork : std::max(shortestRest, restPerWork * (end - start)));
    {
        const std::lock_guard lock(m_mutex);
        if (build != m_build)
            return false; // a later one has taken over
        m_build = std::stop_source(std::nostopstate);
        if (build.stop_requested())
            return false;
        m_built = isWorse ? former : built;
        if (isPart && built->index.size() <= formerSize)
            m_longestWalk = std::max(m_longestWalk.load(), 2 * longestWalk);
    }
    if (isPart || (built && !built->index.isAllReadSince(readAgainBefore)))
        beginUpdate();
    return isNew;
}
