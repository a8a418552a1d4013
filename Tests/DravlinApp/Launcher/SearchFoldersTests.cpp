#include "Launcher/SearchFolders.h"

#include "Actions/CommandDispatch.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "FileSearch/FileSearchLocationStore.h"
#include "Launcher/UnifiedLauncherResult.h"

#include <QDir>

using namespace Qt::StringLiterals;

TEST(SearchFoldersTests, areAddedAndShowWhatIsInThem)
{
    TestLauncher launcher;
    UnifiedLauncherModel& model = launcher.model();
    const QDir files(QDir::home().filePath(u"files"_s));
    ASSERT_TRUE(QDir().mkpath(files.filePath(u"Quarterly figures"_s)));

    addFileSearchRoots(model, {files.path()});
    EXPECT_EQ(model.statusMessage(), u"Indexing files…"_s);
    EXPECT_TRUE(launcher.says(u"Search location added"_s));
    EXPECT_EQ(model.query(), u"file: "_s);
    addFileSearchRoots(model, {files.path()});
    EXPECT_TRUE(launcher.says(u"That search location is already available"_s));

    model.type(u"file: quarterly"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return !model.isLoading(); }));
    ASSERT_EQ(model.results().size(), 1);

    ASSERT_TRUE(QDir().mkpath(files.filePath(u"Quarterly plans"_s)));
    performCommand(launcher, CommandID{u"launcher.refresh-file-index"_s});
    EXPECT_EQ(model.statusMessage(), u"Refreshing file index…"_s);
    EXPECT_TRUE(launcher.says(u"File index refreshed"_s));
    EXPECT_EQ(model.results().size(), 2);

    removeFileSearchRoot(model, files.path());
    EXPECT_EQ(model.statusMessage(), u"Removing search location…"_s);
    EXPECT_TRUE(launcher.says(u"Search location removed"_s));
    EXPECT_EQ(model.results().size(), 0);
    EXPECT_EQ(model.query(), u"file: quarterly"_s);
}

TEST(SearchFoldersTests, tellWhatARefreshCouldNotIndex)
{
    TestLauncher launcher;
    const auto refreshSays = [&](const QString& message) {
        refreshFileIndex(launcher.model());
        return launcher.says(message);
    };
    FileSearchLocationStore store;
    EXPECT_TRUE(refreshSays(u"There is no search location to index yet."_s));
    store.add(QDir::home().filePath(u"unplugged"_s));
    EXPECT_TRUE(refreshSays(u"Could not read ~/unplugged."_s));
    store.add(QDir::homePath());
    EXPECT_TRUE(refreshSays(u"File index refreshed, but could not read ~/unplugged."_s));
}
