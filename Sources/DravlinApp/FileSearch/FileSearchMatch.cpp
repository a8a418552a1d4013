#include "FileSearch/FileSearchMatch.h"

#include "Base/PathBytes.h"
#include "FileSearch/FileStatus.h"
#include "Search/Paths.h"

std::optional<DiscoveredFileItem> DiscoveredFileItem::at(const QString& path)
{
    const QByteArray encoded = bytesOfPath(path);
    struct stat status;
    // Only the second tells of a link itself.
    if (::stat(encoded.constData(), &status) != 0 || ::lstat(encoded.constData(), &status) != 0)
        return std::nullopt;
    const QString readable = readablePath(path);
    return DiscoveredFileItem{path, readable.sliced(readable.lastIndexOf(u'/') + 1), S_ISDIR(status.st_mode),
        ::modificationDate(status, encoded), homeRelativePath(readable)};
}
