#include "FileSearch/FileSearchLocationStore.h"

#include "Support/Testing.h"

#include <QDir>

using namespace Qt::StringLiterals;

TEST(FileSearchLocationStoreTests, keepsFoldersBesideTheAutomaticOne)
{
    using Source = FileSearchLocation::Source;
    const QString projects = QDir::homePath() + "/Projects"_L1;
    FileSearchLocationStore store(u"location-tests"_s);
    EXPECT_TRUE(store.add(u"/data/b/../c"_s));
    EXPECT_TRUE(store.add(u"/data/B/"_s));
    EXPECT_FALSE(store.add(u"/data/c"_s));
    EXPECT_TRUE(store.add(projects)) << "it doesn't exist yet";
    EXPECT_EQ(store.roots(), QStringList({u"/data/B"_s, u"/data/c"_s, projects}));

    QDir().mkpath(projects);
    const QList<FileSearchLocation> all = {
        {projects, Source::automatic}, {u"/data/B"_s, Source::user}, {u"/data/c"_s, Source::user}};
    EXPECT_EQ(store.locations(), all);
    EXPECT_TRUE(store.remove(projects)) << "the stored one goes";
    EXPECT_EQ(store.locations(), all);
    EXPECT_FALSE(store.remove(projects));
    EXPECT_FALSE(store.add(projects));

    EXPECT_TRUE(store.remove(u"/data/./B"_s));
    EXPECT_FALSE(store.remove(u"/data/B"_s));
    EXPECT_EQ(store.roots(), QStringList({projects, u"/data/c"_s}));
    QDir().rmdir(projects);
    PreferenceSuite(u"location-tests"_s).remove();
}
