#include "FileSearch/FileUsageStore.h"

#include "Base/PathBytes.h"
#include "DravlinApp/FileSearch/FileSearchTesting.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class FileUsageStoreTests : public FileSearchTesting { };

TEST_F(FileUsageStoreTests, offersWhatIsRememberedAndStillThere)
{
    make({u"pinned"_s, u"file10"_s, u"file2"_s, u"folder/"_s, u"gone"_s, u".hidden"_s, u"other"_s});
    QFile::link(path(u"other"_s), path(u"link"_s));
    const Date now = currentDate();
    FileUsageStore store(u"file-usage-tests"_s);
    for (const QString& name : {u"file10"_s, u"file2"_s, u"gone"_s, u".hidden"_s})
        store.recordOpen(path(name), now);
    store.togglePinned(path(u"pinned"_s));
    store.toggleFavorite(path(u"folder"_s));
    store.recordOpen(path(u"link"_s), now - 8 * 24h);
    QFile::remove(path(u"gone"_s));

    const auto matches = store.recentAndFavoriteMatches(24, now);
    EXPECT_EQ(pathsOf(matches), QStringList({u"pinned"_s, u"folder"_s, u"file2"_s, u"file10"_s, u"link"_s}));
    EXPECT_EQ(matches[0].baseScore, 780);
    EXPECT_TRUE(matches[1].item.isDirectory);
    EXPECT_EQ(matches[2].baseScore, 500 + 8 + 60);
    EXPECT_EQ(pathsOf(store.recentAndFavoriteMatches(0, now)), QStringList(u"pinned"_s));
    PreferenceSuite(u"file-usage-tests"_s).remove();
}

// Written as they are, both would be the same text, and nobody could read the preferences again.
TEST_F(FileUsageStoreTests, remembersFilesWhoseNamesAreNoText)
{
    const QStringList paths{pathFromBytes("/old \xFF%41"), pathFromBytes("/old \xFE%41")};
    for (int time = 0; time < 2; ++time) {
        FileUsageStore store(u"file-usage-tests"_s);
        for (const QString& path : paths)
            store.recordOpen(path, currentDate());
    }
    FileUsageStore(u"file-usage-tests"_s).togglePinned(paths[0]);

    FileUsageStore afterRestart(u"file-usage-tests"_s);
    EXPECT_TRUE(afterRestart.isPinned(paths[0]));
    EXPECT_FALSE(afterRestart.isPinned(paths[1]));
    EXPECT_EQ(afterRestart.pathsInUse(9, currentDate()), paths);
    EXPECT_FALSE(afterRestart.togglePinned(paths[0]));
    PreferenceSuite(u"file-usage-tests"_s).remove();
}
