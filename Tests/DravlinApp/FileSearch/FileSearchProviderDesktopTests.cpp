#include "FileSearch/FileSearchProvider.h"

#include "DravlinApp/FileSearch/FileSearchTesting.h"
#include "Support/DesktopFileIndex.h"
#include "Support/Programs.h"

using namespace Qt::StringLiterals;

class FileSearchProviderDesktopTests : public FileSearchTesting { };

TEST_F(FileSearchProviderDesktopTests, asksTheDesktopUnlessItHasAStrongMatch)
{
    // Only the desktop knows what the hidden folder holds.
    const QStringList names = {u".hidden/report"_s, u"weak/p-x-o-r-t"_s, u"both.txt"_s, u".hidden/both"_s};
    make(names);
    DesktopFileIndex desktop;
    desktop.start();
    for (const QString& name : names)
        desktop.insert(QFileInfo(name).fileName(), u"file://"_s + path(name), u"2024-01-01"_s);
    FileSearchLocationStore().add(root());

    // Before there is an index, the disk and the desktop both find one. It counts once, with the higher score.
    QList<FileSearchMatch> matches;
    const auto hasDesktopAnswered = [&] {
        if (matches.size() < 2)
            matches = FileSearchProvider().search(u"both"_s, 9);
        return matches.size() >= 2;
    };
    ASSERT_TRUE(comesTrue(hasDesktopAnswered));
    EXPECT_EQ(pathsOf(matches), (QStringList{u".hidden/both"_s, u"both.txt"_s}));
    EXPECT_EQ(matches[1].baseScore, 1000 + 36);

    FileSearchProvider provider;
    provider.rebuildIndex();
    const QStringList merged = {u".hidden/report"_s, u"weak/p-x-o-r-t"_s};
    EXPECT_TRUE(comesTrue([&] { return pathsOf(provider.search(u"port"_s, 9)) == merged; }));
    EXPECT_EQ(pathsOf(provider.search(u"both"_s, 9)), QStringList(u"both.txt"_s));
}
