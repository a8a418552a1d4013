#include "FileSearch/FileSearchProvider.h"

#include "DravlinApp/FileSearch/FileSearchTesting.h"
#include "Support/Programs.h"

#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class FileSearchProviderTests : public FileSearchTesting {
protected:
    // Whether a new file goes unnoticed, since only the disk knows of it.
    bool isIndexed(FileSearchProvider& provider)
    {
        const QString name = u"unnoticed%1"_s.arg(++m_attempts);
        make({name});
        const bool isIndexed = provider.search(name, 9).isEmpty();
        QFile::remove(path(name));
        return isIndexed;
    }

private:
    int m_attempts = 0;
};

TEST_F(FileSearchProviderTests, findsFilesBeforeAndAfterTheyAreIndexed)
{
    make({u"a/report.txt"_s, u"report/"_s});
    FileSearchProvider provider({path(u"x/.."_s), root()});
    EXPECT_EQ(provider.searchLocations(), QList{(FileSearchLocation{root(), FileSearchLocation::Source::user})});
    const QStringList both = {u"report"_s, u"a/report.txt"_s};
    EXPECT_EQ(pathsOf(provider.search(u" Report"_s, 9)), both);
    EXPECT_TRUE(comesTrue([&] { return isIndexed(provider); })) << "the first search began an index";
    EXPECT_EQ(pathsOf(provider.search(u"report"_s, 9)), both);
    EXPECT_EQ(pathsOf(provider.search(u"report"_s, -1)), both.first(1));
    EXPECT_EQ(provider.search(u" r "_s, 9).size(), 0) << "too short";

    make({u"new-report"_s});
    provider.rebuildIndex();
    EXPECT_EQ(provider.search(u"report"_s, 9).size(), 3);
}

TEST_F(FileSearchProviderTests, findsFilesInUseWithoutTheDisk)
{
    make({u"report"_s, u"a/annual report"_s, u"a/plan"_s});
    FileSearchProvider provider({root()});
    provider.rebuildIndex();
    QFile::remove(path(u"a/annual report"_s)); // unnoticed, since only the disk knows of it
    const QStringList inUse = {path(u"a/annual report"_s), path(u"a/plan"_s), path(u"elsewhere/report"_s)};
    EXPECT_EQ(pathsOf(provider.search(u"report"_s, 1, {}, inUse)), (QStringList{u"report"_s, u"a/annual report"_s}));
}

TEST_F(FileSearchProviderTests, findsFilesThatHaveComeSinceAndTellsOfThem)
{
    make({u"a/b/"_s});
    FileSearchProvider provider({root()});
    std::atomic_bool isTold;
    QObject::connect(&provider, &FileSearchProvider::indexChanged, [&] { isTold = true; });
    for (const QString& name : {u"a/b/report1"_s, u"report2"_s, u"a/report3"_s}) {
        provider.rebuildIndex();
        make({name});
        isTold = false;
        provider.primeIndex(); // rests first, but forgets nobody
        EXPECT_TRUE(comesTrue([&] { return isTold.load(); }));
        EXPECT_TRUE(pathsOf(provider.search(u"report"_s, 9)).contains(name));
    }
}

TEST_F(FileSearchProviderTests, readsOnWhereTheDiskIsSlow)
{
    using enum FileSearchProvider::Reach;
    for (int number = 0; number < 3'000; ++number)
        make({u"%1/report%2"_s.arg(number % 9).arg(number)});
    FileSearchProvider provider({root()}, 1ms);
    provider.rebuildIndex();
    EXPECT_EQ(provider.reach(), stillReading);
    EXPECT_TRUE(comesTrue([&] { return provider.reach() == everything; }));
    EXPECT_EQ(provider.search(u"report"_s, 9'000).size(), 3'000);
}

// Whoever hears of a change searches again, and so would never come to rest.
TEST_F(FileSearchProviderTests, tellsNothingOfAFolderThatStaysEmpty)
{
    FileSearchProvider provider({root()});
    provider.rebuildIndex();
    std::atomic_int changes = 0;
    QObject::connect(&provider, &FileSearchProvider::indexChanged, [&] { ++changes; });
    for (int search = 0; search < 20; ++search) {
        provider.search(u"report"_s, 9);
        std::this_thread::sleep_for(5ms);
    }
    EXPECT_EQ(changes, 0);
}

TEST_F(FileSearchProviderTests, answersWithNothingOnceStopped)
{
    make({u"report"_s});
    FileSearchProvider provider({root()});
    std::stop_source source;
    source.request_stop();
    EXPECT_EQ(provider.search(u"report"_s, 9, source.get_token()).size(), 0);
    provider.rebuildIndex();
    EXPECT_EQ(provider.search(u"report"_s, 9, source.get_token()).size(), 0);

    provider.rebuildIndex(source.get_token());
    EXPECT_EQ(provider.search(u"report"_s, 9).size(), 1) << "an index that wasn't finished isn't used";
    EXPECT_TRUE(comesTrue([&] { return isIndexed(provider); })) << "and keeps no other from being built";
}

TEST_F(FileSearchProviderTests, neverAnswersFromABuildThatAnotherCutShort)
{
    constexpr int fileCount = 2'000;
    for (int number = 0; number < fileCount; ++number)
        make({u"report%1"_s.arg(number)});
    FileSearchProvider provider({root()});
    const auto rebuild = [&](std::stop_token stop, std::chrono::milliseconds pause) {
        for (; !stop.stop_requested(); std::this_thread::sleep_for(pause))
            provider.rebuildIndex();
    };
    const std::jthread first(rebuild, 7ms), second(rebuild, 11ms);
    for (int search = 0; search < 100; ++search)
        ASSERT_EQ(provider.search(u"report"_s, fileCount).size(), fileCount);
}

TEST_F(FileSearchProviderTests, followsTheFoldersThatTheUserChooses)
{
    make({u"a/report-a"_s, u"b/report-b"_s});
    FileSearchLocationStore store;
    FileSearchProvider provider;
    EXPECT_EQ(provider.search(u"report"_s, 9).size(), 0);
    store.add(path(u"a"_s));
    provider.rebuildIndex();
    EXPECT_EQ(pathsOf(provider.search(u"report"_s, 9)), QStringList(u"a/report-a"_s));
    store.add(path(u"b"_s));
    EXPECT_EQ(provider.search(u"report"_s, 9).size(), 2) << "the index no longer fits";
    store.remove(path(u"a"_s));
    EXPECT_EQ(pathsOf(provider.search(u"report"_s, 9)), QStringList(u"b/report-b"_s));
    store.remove(path(u"b"_s));
}
