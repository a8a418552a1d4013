#include "FileSearch/FileSearchLocationStore.h"

#include "Search/Paths.h"
#include "System/MountedDisks.h"

using namespace Qt::StringLiterals;

namespace {

constexpr auto storedKey = "fileSearchRoots"_L1;

std::optional<QString> automaticFolder()
{
    const QString projects = standardizedPath(QDir::homePath() + "/Projects"_L1);
    const bool isOutOfReach = !MountedDisks().answersAt(projects); // but there
    return isOutOfReach || QFileInfo(projects).isDir() ? std::optional(projects) : std::nullopt;
}

}

QList<FileSearchLocation> FileSearchLocationStore::locations() const
{
    QList<FileSearchLocation> locations;
    const auto list = [&](const QString& path, FileSearchLocation::Source source) {
        const auto isSame = [&](const FileSearchLocation& known) { return known.path == path; };
        if (std::none_of(locations.begin(), locations.end(), isSame))
            locations.append({path, source});
    };
    if (const auto automatic = automaticFolder())
        list(*automatic, FileSearchLocation::Source::automatic);
    for (const QString& stored : m_suite.texts(storedKey))
        list(standardizedPath(stored), FileSearchLocation::Source::user);
    return locations;
}

QStringList FileSearchLocationStore::roots() const
{
    QStringList roots;
    for (const FileSearchLocation& location : locations())
        roots.append(location.path);
    return roots;
}

bool FileSearchLocationStore::add(const QString& folder)
{
    const QString path = standardizedPath(folder);
    if (path == automaticFolder() || m_suite.texts(storedKey).contains(path))
        return false;
    m_suite.changeTexts(storedKey, [&](auto& folders) { folders.insert(path); });
    return true;
}

bool FileSearchLocationStore::remove(const QString& folder)
{
    const QString path = standardizedPath(folder);
    if (!m_suite.texts(storedKey).contains(path))
        return false;
    m_suite.changeTexts(storedKey, [&](auto& folders) { folders.erase(path); });
    return true;
}
