#include "Search/Paths.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(PathsTests, shortensTheHomeFolderButNotItsNeighbours)
{
    const QString home = QDir::homePath();
    const std::pair<QString, QString> cases[] = {
        {home, u"~"_s},
        {home + "/Documents/a.txt"_L1, u"~/Documents/a.txt"_s},
        {home + "a/x"_L1, home + "a/x"_L1},
        {u"/data"_s, u"/data"_s},
    };
    for (const auto& [path, expected] : cases)
        EXPECT_EQ(homeRelativePath(path), expected);
}

TEST(PathsTests, namesEachFolder)
{
    EXPECT_EQ(folderName(u"/home/ada/Plans"_s), u"Plans"_s);
    EXPECT_EQ(folderName(u"/"_s), u"/"_s);
}
