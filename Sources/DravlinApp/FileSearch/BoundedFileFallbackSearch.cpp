#include "FileSearch/BoundedFileFallbackSearch.h"

#include "FileSearch/BestFiles.h"
#include "FileSearch/FileRelevance.h"
#include "FileSearch/FolderWalk.h"

QList<FileSearchMatch> BoundedFileFallbackSearch::scan(
    const QString& searchText, const QStringList& roots, qsizetype limit, std::stop_token stop)
{
    constexpr FolderWalk walk{
        .examinedFiles = 40'000, .time = std::chrono::milliseconds(850), .deepestEnteredFolder = 18};
    constexpr FileRelevance relevance{.folder = 16, .file = -6};

    QList<FileSearchMatch> matches;
    walk.run(roots, stop, [&](const FoundFile& file) {
        const DiscoveredFileItem item = file.item();
        if (const auto score = textScore(searchText, item))
            matches.append({item, *score + relevance.bonus(item.isDirectory, item.modificationDate, currentDate())});
    });
    return bestFiles(matches, limit);
}
