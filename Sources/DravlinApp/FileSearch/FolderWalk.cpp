#include "FileSearch/FolderWalk.h"

#include "Base/PathBytes.h"
#include "FileSearch/FileStatus.h"
#include "Search/Paths.h"
#include "System/MountedDisks.h"

#include <QFile>
#include <QSet>

#include <dirent.h>
#include <fcntl.h>
#include <unistd.h>

#include <deque>
#include <list>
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
        const int inner =
            ::openat(opened, bytesOfPath(name.toString()).constData(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        ::close(opened);
        opened = inner;
    }
    return opened;
}

struct Close {
    void operator()(DIR* folder) const { ::closedir(folder); }
};

struct Root {
    std::deque<QueuedFolder> folders; // that are still to be read
    std::unique_ptr<DIR, Close> listing; // of the first one, once it is begun
};

FoundFile read(int folder, const QString& path, const char* name, const QSet<QString>& closedFolders)
{
    FoundFile file{path, pathFromBytes(name), false, std::nullopt};
    if (!closedFolders.isEmpty() && closedFolders.contains(file.path())) {
        file.isDirectory = true;
        return file;
    }
    if (struct stat status; ::fstatat(folder, name, &status, AT_SYMLINK_NOFOLLOW | AT_NO_AUTOMOUNT) == 0) {
        file.isDirectory = S_ISDIR(status.st_mode);
        file.modificationDate = modificationDate(status, name);
    }
    return file;
}

}

bool isSearchable(const QString& fileName)
{
    return !fileName.startsWith(u'.') && !fileName.endsWith(".app"_L1, Qt::CaseInsensitive);
}

FoundFile FoundFile::at(const QString& path)
{
    const qsizetype nameStart = path.lastIndexOf(u'/') + 1;
    return {path.first(nameStart > 1 ? nameStart - 1 : nameStart), path.sliced(nameStart), false, {}};
}

DiscoveredFileItem FoundFile::item() const
{
    return {path(), readablePath(name), isDirectory, modificationDate, homeRelativePath(readablePath(path()))};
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

FolderWalk::End FolderWalk::run(
    const QStringList& roots, std::stop_token stop, const std::function<void(const FoundFile&)>& find) const
{
    struct Finder : FolderVisitor {
        explicit Finder(const std::function<void(const FoundFile&)>& call) : m_call(call) { }
        void find(const FoundFile& file) override { m_call(file); }
        const std::function<void(const FoundFile&)>& m_call;
    } finder(find);
    return run(roots, stop, finder);
}

FolderWalk::End FolderWalk::run(const QStringList& roots, std::stop_token stop, FolderVisitor& visitor) const
{
    constexpr int filesInATurn = 500;
    constexpr auto longestTurn = std::chrono::milliseconds(10);
    const auto end = Clock::now() + time;
    int examined = 0;

    const QSet<QString> closedFolders = closedFoldersWithin(roots);
    std::list<Root> waiting;
    for (const QString& root : roots) {
        if (!closedFolders.contains(root))
            waiting.push_back({{{root, root.size(), 0}}, {}});
    }
    // Roots have turns of their own.
    const auto queue = [&](Root& root, const QueuedFolder& outer, const QString& name, const QString& path) {
        if (outer.depth < deepestEnteredFolder && !neverEntered.contains(name) && !closedFolders.contains(path)
            && !roots.contains(path))
            root.folders.push_back({path, outer.rootSize, outer.depth + 1});
    };
    while (!waiting.empty()) {
        Root& root = waiting.front();
        const auto turnEnd = std::min(Clock::now() + longestTurn, end);
        // What is known takes the same turns at each walk, or the limit would cut off others each time.
        const auto hasTime = [&] { return Clock::now() < (root.listing ? turnEnd : end); };
        for (int count = 0; count < filesInATurn && !root.folders.empty() && hasTime(); ++count) {
            if (stop.stop_requested())
                return End::outOfTime;
            const QueuedFolder& folder = root.folders.front(); // stays in place while others are queued
            if (!root.listing) {
                if (const auto known = visitor.enter(folder.path)) {
                    count += known->files;
                    examined += known->files;
                    if (examined >= examinedFiles)
                        return End::tooManyFiles;
                    for (const QString& name : known->folders)
                        queue(root, folder, name, FoundFile{folder.path, name, true, {}}.path());
                    root.folders.pop_front();
                    continue;
                }
                root.listing.reset(::fdopendir(open(folder)));
            }
            errno = 0;
            const dirent* const entry = root.listing ? ::readdir(root.listing.get()) : nullptr;
            if (!entry) {
                if (root.listing && errno == 0)
                    visitor.leave(folder.path);
                root.listing.reset();
                root.folders.pop_front();
                continue;
            }
            if (entry->d_name[0] == '.')
                continue;
            if (++examined == examinedFiles)
                return End::tooManyFiles;
            const FoundFile file = read(::dirfd(root.listing.get()), folder.path, entry->d_name, closedFolders);
            if (!isSearchable(file.name))
                continue;
            visitor.find(file);
            if (file.isDirectory)
                queue(root, folder, file.name, file.path());
        }
        if (root.folders.empty())
            waiting.pop_front();
        else if (Clock::now() >= end)
            return End::outOfTime;
        else
            waiting.splice(waiting.end(), waiting, waiting.begin());
    }
    return End::everythingFound;
}
