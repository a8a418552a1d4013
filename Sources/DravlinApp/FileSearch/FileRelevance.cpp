#include "FileSearch/FileRelevance.h"

#include "Ranking/LauncherTextRanker.h"

std::optional<int> textScore(const QString& searchText, const DiscoveredFileItem& item)
{
    const FileNameParts parts(item.name);
    return LauncherTextRanker::score(searchText, item.name, {item.pathHint, parts.base}, parts.extension);
}
