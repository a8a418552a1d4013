#include "FileSearch/SystemFileSearch.h"

#include "FileSearch/BestFiles.h"
#include "FileSearch/FolderWalk.h"
#include "Search/Paths.h"

#include "System/SystemFileIndex.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

QList<FileSearchMatch> SystemFileSearch::search(
    const QString& searchText, const QStringList& roots, qsizetype limit, std::stop_token stop)
{
    if (roots.isEmpty())
        return {};
    const int examined = int(std::max<qsizetype>(8 * limit, 120));
    return matchesAmong(SystemFileIndex::filesNamed(searchText, examined, 90ms, stop), searchText, roots, limit);
}

QList<FileSearchMatch> SystemFileSearch::matchesAmong(const QStringList& paths, const QString& searchText,
    const QStringList& roots, qsizetype limit, const FileRelevance& relevance)
{
    const Date now = currentDate();
    const QSet<QString> closedFolders = paths.isEmpty() ? QSet<QString>() : closedFoldersWithin(roots);
    QList<FileSearchMatch> matches;
    for (const QString& known : paths) {
        const QString path = standardizedPath(known);
        const auto isAbove = [&](const QString& folder) { return isWithin(folder, path); };
        if (std::ranges::none_of(roots, isAbove) || std::ranges::any_of(closedFolders, isAbove))
            continue;
        const FoundFile file = FoundFile::at(path);
        const auto score = isSearchable(file.name) ? textScore(searchText, file.item()) : std::nullopt;
        if (!score)
            continue;
        if (const auto item = DiscoveredFileItem::at(path))
            matches.append({*item, *score + relevance.bonus(item->isDirectory, item->modificationDate, now)});
    }
    return bestFiles(matches, limit);
}
