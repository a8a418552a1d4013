#include "FileSearch/FileSearchMatch.h"

#include "FileSearch/FileStatus.h"
#include "Search/Paths.h"

#include <QFile>

std::optional<DiscoveredFileItem> DiscoveredFileItem::at(const QString& path)
{
    const QByteArray encoded = QFile::encodeName(path);
    struct stat status;
    // Only the second tells of a link itself.
    if (::stat(encoded.constData(), &status) != 0 || ::lstat(encoded.constData(), &status) != 0)
        return std::nullopt;
    return DiscoveredFileItem{path, path.sliced(path.lastIndexOf(u'/') + 1), S_ISDIR(status.st_mode),
        ::modificationDate(status, encoded), homeRelativePath(path)};
}
