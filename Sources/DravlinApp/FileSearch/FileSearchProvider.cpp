#include "FileSearch/FileSearchProvider.h"

#include "FileSearch/BoundedFileFallbackSearch.h"
#include "FileSearch/FileStatus.h"
#include "FileSearch/SystemFileSearch.h"
#include "Search/BestMatches.h"
#include "Search/Paths.h"

#include "Commands/QueryNormalizer.h"
#include "Text/Characters.h"

#include <future>

using namespace std::chrono_literals;

namespace {

// The best match is good enough to do without the desktop's index.
constexpr int strongScore = 740;
// Changes inside files can't be told from their folders.
constexpr auto longestUse = 10min;
// Else folders that never come to rest, such as those of a compiler, would keep a processor busy.
constexpr int restPerWork = 4;

QList<std::optional<Date>> datesOf(const QStringList& folders)
{
    QList<std::optional<Date>> dates;
    for (const QString& folder : folders)
        dates.append(modificationDate(folder));
    return dates;
}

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
    return bestMatches(matches.values(), limit);
}

}

FileSearchProvider::FileSearchProvider() = default;

FileSearchProvider::FileSearchProvider(const QStringList& roots) : m_fixedRoots(standardized(roots)) { }

FileSearchProvider::~FileSearchProvider()
{
    const std::lock_guard lock(m_mutex);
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

QStringList FileSearchProvider::roots() const { return m_fixedRoots ? *m_fixedRoots : m_locations.roots(); }

QList<FileSearchMatch> FileSearchProvider::search(const QString& query, qsizetype limit, std::stop_token stop)
{
    primeIndex(); // from the first character on, so that new files are in it by the time their name is typed
    if (Characters::count(QueryNormalizer::normalize(query)) < 2)
        return {};

    const QStringList roots = this->roots();
    const auto askDesktop = [&] {
        return m_fixedRoots ? QList<FileSearchMatch>() : SystemFileSearch::search(query, roots, limit, stop);
    };
    QList<FileSearchMatch> matches;
    if (const auto built = builtFor(roots); built && !built->index.isEmpty()) {
        matches = built->index.search(query, limit, stop);
        if (matches.isEmpty() || matches.first().baseScore < strongScore)
            matches = merged(askDesktop(), matches, limit);
    } else {
        auto known = std::async(std::launch::async, askDesktop);
        const auto found = BoundedFileFallbackSearch::scan(query, roots, limit, stop);
        matches = merged(known.get(), found, limit);
    }
    return stop.stop_requested() ? QList<FileSearchMatch>() : matches;
}

std::shared_ptr<const FileSearchProvider::Built> FileSearchProvider::builtFor(const QStringList& roots) const
{
    const std::lock_guard lock(m_mutex);
    const bool fits =
        m_built && std::is_permutation(roots.begin(), roots.end(), m_built->roots.begin(), m_built->roots.end());
    return fits ? m_built : nullptr;
}

bool FileSearchProvider::Built::isCurrent(std::stop_token stop) const
{
    return std::chrono::steady_clock::now() - time < longestUse && datesOf(roots) == rootDates && index.isCurrent(stop);
}

void FileSearchProvider::primeIndex()
{
    const QStringList roots = this->roots();
    const bool isBuilt = builtFor(roots) != nullptr;

    const std::lock_guard lock(m_mutex);
    const bool rests = isBuilt && std::chrono::steady_clock::now() < m_restsUntil;
    if (roots.isEmpty() || rests || m_build.stop_possible())
        return;
    m_build = std::stop_source();
    m_background.start([this, roots, build = m_build] { update(roots, build); });
}

void FileSearchProvider::update(const QStringList& roots, std::stop_source build)
{
    const auto start = std::chrono::steady_clock::now();
    const auto built = builtFor(roots);
    const bool isCurrent = built && built->isCurrent(build.get_token());
    if (!isCurrent)
        this->build(roots, build);
    {
        const std::lock_guard lock(m_mutex);
        if (isCurrent && build == m_build)
            m_build = std::stop_source(std::nostopstate);
        const auto end = std::chrono::steady_clock::now();
        m_restsUntil = end + restPerWork * (end - start);
    }
    if (!isCurrent && !build.stop_requested())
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
    this->build(roots, build);
}

void FileSearchProvider::build(const QStringList& roots, std::stop_source build)
{
    const auto start = std::chrono::steady_clock::now();
    const auto dates = datesOf(roots);
    auto built = std::make_shared<const Built>(FileIndexBuilder::build(roots, build.get_token()), roots, dates, start);

    const std::lock_guard lock(m_mutex);
    if (build != m_build)
        return; // a later one has taken over
    m_build = std::stop_source(std::nostopstate);
    if (!build.stop_requested())
        m_built = std::move(built);
}
