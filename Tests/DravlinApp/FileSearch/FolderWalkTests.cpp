#include "FileSearch/FolderWalk.h"

#include "Base/PathBytes.h"
#include "DravlinApp/FileSearch/FileSearchTesting.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class FolderWalkTests : public FileSearchTesting {
protected:
    static constexpr FolderWalk unhurried{.examinedFiles = 1'000, .time = 60s, .deepestEnteredFolder = 9};

    // What was found, by letter. A mark tells folders.
    QStringList found(const QStringList& roots, const FolderWalk& walk = unhurried)
    {
        QStringList paths;
        walk.run(roots, {}, [&](const FoundFile& file) {
            paths.append(QDir(root()).relativeFilePath(file.path()) + (file.isDirectory ? u"/"_s : u""_s));
            visited(file);
        });
        paths.sort();
        return paths;
    }

    std::function<void(const FoundFile&)> visited = [](const FoundFile&) {};
};

TEST_F(FolderWalkTests, leavesOutWhatNobodyLooksFor)
{
    make({u"a/b.txt"_s, u"a/.env"_s, u".hidden/c"_s, u"Tool.APP/d"_s, u"x.app"_s, u"application"_s,
        u"node_modules/e.js"_s, u"Node_modules/f.js"_s, u"Pods/g"_s, u"a/DerivedData/h"_s});
    EXPECT_EQ(found({root()}),
        (QStringList{u"Node_modules/"_s, u"Node_modules/f.js"_s, u"Pods/"_s, u"a/"_s, u"a/DerivedData/"_s, u"a/b.txt"_s,
            u"application"_s, u"node_modules/"_s}));
}

// As an old Russian archive leaves them.
TEST_F(FolderWalkTests, tellsNamesApartThatAreNoText)
{
    const QByteArray folder = QFile::encodeName(root()) + "/\xEE\xF2";
    const QList<QByteArray> paths = {folder + "/\xE4\xE0 2003.txt", folder + "/\xED\xE5 2003.txt", folder};
    ASSERT_EQ(::mkdir(folder.constData(), S_IRWXU), 0);
    for (const QByteArray& path : paths.first(2))
        ::close(::open(path.constData(), O_CREAT | O_WRONLY, S_IRWXU));

    QList<QByteArray> seen;
    visited = [&](const FoundFile& file) {
        const DiscoveredFileItem item = file.item();
        EXPECT_EQ(item.name, file.isDirectory ? u"��"_s : u"�� 2003.txt"_s);
        EXPECT_EQ(DiscoveredFileItem::at(item.path), item);
        seen.append(bytesOfPath(item.path));
    };
    found({root()});
    std::ranges::sort(seen, std::greater());
    EXPECT_EQ(seen, (QList{paths[1], paths[0], paths[2]}));
    for (const QByteArray& path : paths) // Qt can't
        std::remove(path.constData());
}

TEST_F(FolderWalkTests, neverLeavesTheRoots)
{
    make({u"outside/secret.txt"_s, u"root/inner/file"_s, u"root/late/file"_s});
    QFile::link(path(u"outside"_s), path(u"root/link"_s));
    QFile::link(path(u"root"_s), path(u"root/loop"_s));
    // Someone puts a link in the place of a folder that was found, but not entered yet.
    visited = [&](const FoundFile& file) {
        if (file.name == "late"_L1) {
            QDir(file.path()).removeRecursively();
            QFile::link(path(u"outside"_s), file.path());
        }
    };
    EXPECT_EQ(found({path(u"root"_s)}),
        (QStringList{u"root/inner/"_s, u"root/inner/file"_s, u"root/late/"_s, u"root/link"_s, u"root/loop"_s}));
}

TEST_F(FolderWalkTests, findsEachFileOnceAndGoesOnWithoutAMissingRoot)
{
    make({u"a/b/c"_s, u"file"_s});
    EXPECT_EQ(found({path(u"missing"_s), path(u"file"_s), path(u"a/b"_s), path(u"a"_s)}),
        (QStringList{u"a/b/"_s, u"a/b/c"_s}));
    EXPECT_EQ(found({}), QStringList());
}

TEST_F(FolderWalkTests, endsAtItsLimits)
{
    make({u"1/2/3/4/5"_s, u".hidden"_s});
    EXPECT_EQ(found({root()}, {100, 60s, 2}), (QStringList{u"1/"_s, u"1/2/"_s, u"1/2/3/"_s}));
    EXPECT_EQ(found({root()}, {3, 60s, 9}), (QStringList{u"1/"_s, u"1/2/"_s}));
    EXPECT_EQ(found({root()}, {100, 0s, 9}), QStringList());

    std::stop_source source;
    int count = 0;
    unhurried.run({root()}, source.get_token(), [&](const FoundFile&) {
        ++count;
        source.request_stop();
    });
    EXPECT_EQ(count, 1);
}

TEST_F(FolderWalkTests, givesEachRootItsShare)
{
    using enum FolderWalk::End;
    const QStringList roots = {path(u"large"_s), path(u"small"_s), path(u"flat"_s)};
    for (int number = 0; number < 2'000; ++number)
        make({u"large/%1/%2"_s.arg(number % 9).arg(number), u"flat/%1"_s.arg(number)});
    make({u"small/1"_s, u"small/2"_s});
    const auto walk = [&](int examinedFiles) {
        QHash<QString, int> counts;
        const FolderWalk limited{.examinedFiles = examinedFiles, .time = 60s, .deepestEnteredFolder = 9};
        const auto end = limited.run(roots, {},
            [&](const FoundFile& file) { ++counts[file.path().sliced(root().size() + 1).section(u'/', 0, 0)]; });
        return std::pair(end, counts);
    };
    const auto [end, counts] = walk(2'000);
    EXPECT_EQ(end, tooManyFiles);
    EXPECT_EQ(counts[u"small"_s], 2);
    EXPECT_GT(counts[u"large"_s], 500);
    EXPECT_GT(counts[u"flat"_s], 500);
    EXPECT_EQ(walk(10'000),
        std::pair(everythingFound, (QHash<QString, int>{{u"large"_s, 2'009}, {u"small"_s, 2}, {u"flat"_s, 2'000}})));
}

TEST_F(FolderWalkTests, entersNothingThatTheKernelOnlyShowsAsFiles)
{
    EXPECT_EQ(found({u"/proc"_s}), QStringList());
    bool isFound = false;
    const auto isEntered = [&](const FoundFile& file) {
        isFound |= file.path() == "/proc"_L1;
        return file.folder.startsWith("/proc"_L1);
    };
    visited = [&](const FoundFile& file) { EXPECT_FALSE(isEntered(file)); };
    found({u"/"_s}, {1'000, 60s, 1});
    EXPECT_TRUE(isFound);
}
