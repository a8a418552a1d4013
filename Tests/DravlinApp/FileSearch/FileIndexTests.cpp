#include "FileSearch/FileIndex.h"

#include "DravlinApp/FileSearch/FileSearchTesting.h"
#include "FileSearch/BestFiles.h"
#include "FileSearch/BoundedFileFallbackSearch.h"
#include "FileSearch/FileIndexBuilder.h"
#include "FileSearch/FileRelevance.h"
#include "Support/Programs.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class FileIndexTests : public FileSearchTesting {
protected:
    // Those of one folder stand side by side.
    static FileIndex indexOf(const QList<FoundFile>& files)
    {
        std::vector<FileIndex::Part> parts;
        std::shared_ptr<IndexedFolder> folder;
        for (const FoundFile& file : files) {
            if (!folder || folder->path() != file.folder)
                parts.push_back({folder = std::make_shared<IndexedFolder>(file.folder), {}, {}});
            folder->add(file);
        }
        return FileIndex(parts);
    }
};

TEST_F(FileIndexTests, findsWhatALookAtEachFileFinds)
{
    const QStringList folders = {u"/data"_s, u"/data/Projects/Tax 2024"_s, QDir::homePath() + "/Café"_L1};
    const QStringList names = {u"report.pdf"_s, u"Annual Report.txt"_s, u"rep-final.tar.gz"_s, u"RÉSUMÉ.doc"_s,
        u"Résumé.doc"_s, u"re"_s, u"Makefile"_s, u"main.cpp"_s, u"trailing."_s, u"_tax_ data"_s, u"日本語.md"_s,
        u"pdf"_s, u"photo of the red house by the sea in summer.jpg"_s};
    const Date now = currentDate();
    QList<FoundFile> all;
    for (const QString& folder : folders) {
        for (const QString& name : names)
            all.append({folder, name, name.size() % 2 == 0, now - (all.size() % 5) * 240h - 1h});
    }
    const FileIndex index = indexOf(all);

    constexpr FileRelevance relevance{.folder = 18, .file = -4};
    for (const QString& typed : {u"re"_s, u"REPORT"_s, u"report.pdf"_s, u"pdf"_s, u"résumé"_s, u"résumé"_s, u"rf"_s,
             u"~/caf"_s, u"/data/pro"_s, u"data projects tax 2024 re"_s, u"/data/report.pdf"_s, u"tax"_s, u".."_s,
             u"本語"_s, u"xyz"_s, u"ar"_s, u"house red"_s, u"final"_s}) {
        QList<FileSearchMatch> matches;
        for (const FoundFile& file : all) {
            const DiscoveredFileItem item = file.item();
            if (const auto score = textScore(typed, item))
                matches.append({item, *score + relevance.bonus(item.isDirectory, item.modificationDate, now)});
        }
        for (const int limit : {1, 4, 100})
            EXPECT_EQ(index.search(typed, limit), matches.isEmpty() ? matches : bestFiles(matches, limit))
                << typed.toStdString() << ' ' << limit;
    }
}

TEST_F(FileIndexTests, prefersFoldersAndRecentChanges)
{
    const Date now = currentDate();
    struct Case {
        QString folder;
        bool isDirectory;
        std::optional<Date> changed;
        int score;
    };
    const QList<Case> cases = {
        {u"/a"_s, true, now + 24h, 1000 + 18 + 36},
        {u"/b"_s, false, now - 23h, 1000 - 4 + 36},
        {u"/c"_s, false, now - 3 * 24h, 1000 - 4 + 20},
        {u"/d"_s, false, now - 10 * 24h, 1000 - 4 + 8},
        {u"/e"_s, false, now - 40 * 24h, 1000 - 4},
        {u"/f"_s, true, std::nullopt, 1000 + 18},
    };
    for (const Case& found : cases) {
        const FileIndex index = indexOf({{found.folder, u"report.txt"_s, found.isDirectory, found.changed}});
        EXPECT_EQ(index.search(u"report"_s, 9).value(0).baseScore, found.score) << found.folder.toStdString();
    }
}

TEST_F(FileIndexTests, ordersEqualMatchesByAgeAndWhatWasMadeTogetherByName)
{
    const Date now = currentDate();
    QList<FoundFile> photos;
    for (int number = 8; number <= 12; ++number)
        photos.append({u"/photos"_s, u"IMG %1.jpg"_s.arg(number), false, now - 24h + number * 25s});
    photos.append({u"/photos"_s, u"IMG 2.jpg"_s, false, photos.last().modificationDate});
    QStringList names;
    for (const FileSearchMatch& match : indexOf(photos).search(u"img"_s, 9))
        names.append(match.item.name);
    EXPECT_EQ(names.join(u' ').remove(u"IMG "_s).remove(u".jpg"_s), u"2 12 11 10 9 8"_s);
}

TEST_F(FileIndexTests, ordersEqualMatchesLikeTheScanOfTheDisk)
{
    make({u"report10.txt"_s, u"deep/er/report2.txt"_s, u"deep/er/other"_s});
    for (const QString& name : {u"report10.txt"_s, u"deep/er/report2.txt"_s}) {
        QFile file(path(name));
        ASSERT_TRUE(file.open(QFile::Append));
        ASSERT_TRUE(file.setFileTime(QDateTime(QDate(2026, 1, 2), QTime(3, 4)), QFile::FileModificationTime));
    }
    const auto indexed = FileIndexBuilder::build({root()}).search(u"report"_s, 9);
    const auto scanned = BoundedFileFallbackSearch::scan(u"report"_s, {root()}, 9);
    EXPECT_EQ(pathsOf(indexed), (QStringList{u"deep/er/report2.txt"_s, u"report10.txt"_s}));
    EXPECT_EQ(pathsOf(scanned), pathsOf(indexed));
    EXPECT_EQ(scanned[0].baseScore, indexed[0].baseScore - 2);
    EXPECT_EQ(scanned[0].item, indexed[0].item);
}

TEST_F(FileIndexTests, findsASourceBeforeWhatACompilerHasMadeOfItSince)
{
    make({u"out.class/Main.class"_s, u"Main.java"_s});
    QFile source(path(u"Main.java"_s));
    ASSERT_TRUE(source.open(QFile::ReadWrite)
        && source.setFileTime(QDateTime::currentDateTime().addYears(-1), QFile::FileModificationTime));
    const QStringList both = {u"Main.java"_s, u"out.class/Main.class"_s};
    EXPECT_EQ(pathsOf(FileIndexBuilder::build({root()}).search(u"main"_s, 9)), both);
    EXPECT_EQ(pathsOf(BoundedFileFallbackSearch::scan(u"main"_s, {root()}, 9)), both);
}

TEST_F(FileIndexTests, reachesDeeperThanTheScanOfTheDisk)
{
    make({u"level/"_s.repeated(40)});
    EXPECT_EQ(FileIndexBuilder::build({root()}).size(), 33);
    EXPECT_EQ(BoundedFileFallbackSearch::scan(u"level"_s, {root()}, 99).size(), 19);
}

TEST_F(FileIndexTests, readsWhatHasChangedAndKeepsTheRest)
{
    make({u"a/b/report"_s, u"a/b/c/report"_s, u"a/d/report"_s, u"e/report"_s, u"rest/report"_s});
    const auto found = [this](const FileIndex& index) {
        QStringList paths = pathsOf(index.search(u"report"_s, 99));
        paths.sort();
        return paths;
    };
    const auto partOf = [this](const FileIndex& index, const QString& folder) {
        return std::ranges::find(index.parts(), path(folder), [](const auto& part) { return part.folder->path(); });
    };
    FileIndex former;
    const auto isAtRest = [&] { // what changed just now is read again in any case
        former = FileIndexBuilder::build({root()});
        return std::ranges::all_of(former.parts(), [](const auto& part) { return part.version.has_value(); });
    };
    ASSERT_TRUE(comesTrue(isAtRest));
    EXPECT_TRUE(FileIndexBuilder::build({root()}, 5s, {}, &former).findsTheSameAs(former));

    make({u"a/b/c/report-new"_s});
    QDir().rename(path(u"a/d"_s), path(u"e/d"_s));
    QFile::rename(path(u"a/b/report"_s), path(u"a/b/other"_s));
    QFile::remove(path(u"e/report"_s));
    const FileIndex index = FileIndexBuilder::build({root()}, 5s, {}, &former);
    EXPECT_FALSE(index.findsTheSameAs(former));
    EXPECT_EQ(found(index), (QStringList{u"a/b/c/report"_s, u"a/b/c/report-new"_s, u"e/d/report"_s, u"rest/report"_s}));
    EXPECT_EQ(partOf(index, u"rest"_s)->readAt, partOf(former, u"rest"_s)->readAt);

    // Its folder doesn't tell of a change inside a file.
    QFile report(path(u"rest/report"_s));
    ASSERT_TRUE(report.open(QFile::WriteOnly) && report.write("changed"));
    report.close();
    const auto later = FileIndexBuilder::build({root()}, 5s, {}, &index, FileIndex::Clock::now());
    EXPECT_NE(*partOf(later, u"rest"_s)->folder, *partOf(index, u"rest"_s)->folder);
}
