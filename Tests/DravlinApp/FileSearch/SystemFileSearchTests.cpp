#include "FileSearch/SystemFileSearch.h"

#include "DravlinApp/FileSearch/FileSearchTesting.h"

using namespace Qt::StringLiterals;

class SystemFileSearchTests : public FileSearchTesting { };

TEST_F(SystemFileSearchTests, keepsWhatLiesBelowTheSearchFolders)
{
    make({u"work/report.txt"_s, u"work/.report"_s, u"work/Report.App/"_s, u"work/.cache/report-2"_s, u"work/other"_s,
        u"work2/report.txt"_s, u"report/"_s});
    QStringList known;
    for (const char16_t* const name : {u"work/report.txt", u"work/.report", u"work/Report.App", u"work/.cache/report-2",
             u"work/other", u"work/gone-report", u"work2/report.txt", u"report", u"work/../work2/report.txt"})
        known.append(path(QStringView(name).toString()));

    const QStringList roots = {path(u"work"_s), path(u"report"_s)};
    const auto matches = SystemFileSearch::matchesAmong(known, u"report"_s, roots, 9);
    EXPECT_EQ(pathsOf(matches), QStringList({u"report"_s, u"work/report.txt"_s, u"work/.cache/report-2"_s}));
    EXPECT_EQ(matches[0].baseScore, 1000 + 22 + 36);
    EXPECT_EQ(matches[1].baseScore, 1000 + 36);
    EXPECT_EQ(SystemFileSearch::matchesAmong(known, u"report"_s, {}, 9).size(), 0);
}
