#include "FileSearch/FolderWalk.h"

#include "FileSearch/FileStatus.h"
#include "Search/Paths.h"
#include "System/MountedDisks.h"

#include <QFile>
#include <QSet>

#include <dirent.h>
#include <fcntl.h>
#include <unistd.h>

#include <deque>
#include <memory>

using namespace Qt::StringLiterals;

namespace {

using Clock = std::chrono::steady_clock;

const QSet<QString> neverEntered = {
    u".git"_s, u".build"_s, u"node_modules"_s, u"DerivedData"_s, u"Pods"_s, u".Trash"_s};

struct QueuedFolder {
    QString path;
    qsizetype rootSize; // how much of the path is its root
    int depth;
};

// Goes down from the root name by name, as each folder on the way may have become a link meanwhile.
int open(const QueuedFolder& folder)
{
    int opened = ::open(QFile::encodeName(folder.path.first(folder.rootSize)).constData(),
        O_RDONLY | O_DIRECTORY | O_NONBLOCK | O_CLOEXEC);
    for (const QStringView name : QStringView(folder.path).sliced(folder.rootSize).tokenize(u'/', Qt::SkipEmptyParts)) {
        const int inner = ::openat(opened, name.toUtf8().constData(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        ::close(opened);
        opened = inner;
    }
    return opened;
}

struct Close {
    void operator()(DIR* folder) const { ::closedir(folder); }
};

FoundFile read(int folder, const QString& path, const char* name, const QSet<QString>& closedFolders)
{
    FoundFile file{path, QString::fromUtf8(name), false, std::nullopt};
    if (!closedFolders.isEmpty() && closedFolders.contains(file.path())) {
        file.isDirectory = true;
        return file;
    }
    if (struct stat status; ::fstatat(folder, name, &status, AT_SYMLINK_NOFOLLOW | AT_NO_AUTOMOUNT) == 0) {
        file.isDirectory = S_ISDIR(status.st_mode);
        file.modificationDate = modificationDate(status);
    }
    return file;
}

}

bool isSearchable(const QString& fileName)
{
    // What compilers make of a source is newer than it, and would stand before it.
    static constexpr QLatin1StringView compiled[] = {".o"_L1, ".lo"_L1, ".o.d"_L1, ".pyc"_L1, ".class"_L1};
    return !fileName.startsWith(u'.') && !fileName.endsWith(".app"_L1, Qt::CaseInsensitive)
        && std::ranges::none_of(compiled, [&](const auto& ending) { return fileName.endsWith(ending); });
}

DiscoveredFileItem FoundFile::item() const
{
    return {path(), name, isDirectory, modificationDate, homeRelativePath(path())};
}

QSet<QString> closedFoldersWithin(const QStringList& roots)
{
    MountedDisks disks;
    QSet<QString> closed;
    for (const QString& root : roots) {
        for (const QString& folder : disks.closedFoldersWithin(root))
            closed.insert(folder);
    }
    return closed;
}

void FolderWalk::run(
    const QStringList& roots, std::stop_token stop, const std::function<void(const FoundFile&)>& visit) const
{
    const auto start = Clock::now();
    int examined = 0;
    const auto isOver = [&] {
        return examined == examinedFiles || stop.stop_requested() || Clock::now() - start >= time;
    };

    const QSet<QString> closedFolders = closedFoldersWithin(roots);
    std::deque<QueuedFolder> queue;
    for (const QString& root : roots) {
        if (!closedFolders.contains(root))
            queue.push_back({root, root.size(), 0});
    }
    for (; !queue.empty() && !isOver(); queue.pop_front()) {
        const QueuedFolder& folder = queue.front();
        const std::unique_ptr<DIR, Close> listing(::fdopendir(open(folder)));
        while (const dirent* const entry = listing ? ::readdir(listing.get()) : nullptr) {
            const QByteArrayView name(entry->d_name);
            const bool isNamed = !name.startsWith('.') && name.isValidUtf8();
            examined += isNamed;
            if (isOver())
                return;
            if (!isNamed)
                continue;
            const FoundFile file = read(::dirfd(listing.get()), folder.path, entry->d_name, closedFolders);
            if (!isSearchable(file.name))
                continue;
            visit(file);
            if (file.isDirectory && folder.depth < deepestEnteredFolder && !neverEntered.contains(file.name)
                && !closedFolders.contains(file.path())
                && !roots.contains(file.path())) // it has its own place in the queue
                queue.push_back({file.path(), folder.rootSize, folder.depth + 1});
        }
    }
}
