#include "Queries/LauncherSources.h"

#include "Database/DatabaseConnection.h"
#include "Documents/ProductivityStore.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class ClipboardQueryTests : public LauncherTesting {
protected:
    SourceAnswer search(const QString& typed, qsizetype limit, const WorkspacePreferences& preferences = {}) const
    {
        return clipboardQuery({LauncherQueryRouter::route(typed), limit, preferences, now}, services())({});
    }
    // "text score" of each row
    static QStringList rows(const SourceAnswer& answer)
    {
        QStringList rows;
        for (const UnifiedLauncherResult& result : answer.results)
            rows.append(*result.as<StoredClipboardItem>()->normalizedText + u' ' + QString::number(result.score));
        return rows;
    }
    static bool isImage(const UnifiedLauncherResult& row)
    {
        return row.as<StoredClipboardItem>()->contentKind == StoredClipboardContentKind::image;
    }
};

TEST_F(ClipboardQueryTests, scoresByTextMarksPlaceAndAge)
{
    copyText(u"old"_s, 48h);
    copyText(u"an hour old"_s, 1h);
    copyText(u"new"_s, 3599s);
    storage->setFavorite(copyText(u"favourite"_s, 72h), true);
    storage->setPinned(copyText(u"pinned"_s, 96h), true);

    EXPECT_EQ(rows(search({}, 24)),
        QStringList({u"pinned 480"_s, u"new 342"_s, u"an hour old 294"_s, u"old 291"_s, u"favourite 288"_s}));
    EXPECT_EQ(rows(search({}, 24, {.clipboardFavoriteOrdering = ClipboardFavoriteOrdering::prioritized})),
        QStringList({u"pinned 480"_s, u"favourite 417"_s, u"new 339"_s, u"an hour old 291"_s, u"old 288"_s}));
    EXPECT_EQ(rows(search(u"old"_s, 24)), QStringList({u"an hour old 1040"_s, u"old 1197"_s}));
}

TEST_F(ClipboardQueryTests, listsAPictureAboveTheFileThatWasCopiedWithIt)
{
    QList<StoredClipboardContentKind> expected, found;
    for (int number = 0; number < 10; ++number) { // identifiers are random, and order what has one moment
        const QString path = u"/photo%1.png"_s.arg(number);
        ClipboardCaptureEvent event;
        event.observedAt = now + std::chrono::seconds(number);
        event.contents = {ClipboardFileURLContent{*Address::parse("file://"_L1 + path)},
            ClipboardImageContent{ClipboardImageFormat::png, path.toUtf8()}};
        storage->persist(event);
        expected += {StoredClipboardContentKind::image, StoredClipboardContentKind::fileURL};
    }
    for (const UnifiedLauncherResult& result : search({}, 24).results)
        found.append(result.as<StoredClipboardItem>()->contentKind);
    EXPECT_EQ(found, expected);
}

TEST_F(ClipboardQueryTests, addsWhatIsMarkedToTheNewest)
{
    QStringList newest;
    for (int age = 0; age < 30; ++age) {
        const QString id = copyText(u"item %1"_s.arg(age), std::chrono::minutes(age));
        if (age == 28)
            storage->setPinned(id, true);
        else if (age == 29)
            storage->setFavorite(id, true);
        else
            newest.append(id);
    }
    const auto ids = [](const SourceAnswer& answer) {
        QStringList found;
        for (const UnifiedLauncherResult& result : answer.results)
            found.append(result.as<StoredClipboardItem>()->id);
        return found;
    };

    const SourceAnswer some = search({}, 24);
    EXPECT_EQ(some.results.size(), 26);
    EXPECT_EQ(some.hasMore, true);
    EXPECT_EQ(ids(some).sliced(1, 24), newest.first(24));
    EXPECT_EQ(search({}, 24, {.alwaysShowClipboardFavorites = false}).results.size(), 25);
    EXPECT_EQ(search({}, 28).hasMore, false);

    EXPECT_EQ(search(u"item"_s, 24).results.size(), 24) << "a search lists only what it found";
    EXPECT_EQ(search(u"item"_s, 24).hasMore, std::nullopt) << "and shares its page with the other sources";
}

TEST_F(ClipboardQueryTests, ranksALongCopyByAllOfItsTextAndKeepsItsBeginning)
{
    const QString filler = u"lorem ipsum "_s.repeated(20'000);
    copyText(filler + "the disk: full"_L1, 2h);
    copyText(filler + "disks are full"_L1, 3h);
    copyText(u"the disk: full"_s, 4h);
    QList<int> scores;
    for (const UnifiedLauncherResult& result : search(u"disk full"_s, 24).results) {
        scores.append(result.score);
        EXPECT_LT(result.as<StoredClipboardItem>()->normalizedText->size(), 10'000);
    }
    EXPECT_EQ(scores, QList({760 + 200, 0 + 197, 760 + 194}));
}

TEST_F(ClipboardQueryTests, readsMoreThanOnePage)
{
    for (int age = 0; age < 215; ++age)
        copyText(u"item %1"_s.arg(age), std::chrono::minutes(age));
    const SourceAnswer answer = search({}, 210);
    EXPECT_EQ(answer.results.size(), 210);
    EXPECT_EQ(answer.hasMore, true);
}

TEST_F(ClipboardQueryTests, saysWhenTheHistoryCannotBeRead)
{
    copyText(u"text"_s);
    DatabaseConnection(storage->paths().database).execute("UPDATE clipboard_items SET content_kind = 'damaged'");
    for (const LauncherServices& without : {LauncherServices(), services()}) {
        const auto notice = [&without](const QString& typed) {
            return clipboardQuery({LauncherQueryRouter::route(typed)}, without)({}).notice;
        };
        EXPECT_EQ(notice({}), u"Clipboard history is unavailable."_s);
        EXPECT_EQ(notice(u"clip: text"_s), u"Clipboard history is unavailable."_s);
        EXPECT_EQ(notice(u"text"_s), std::nullopt) << "the other sources have rows";
    }
}

TEST_F(ClipboardQueryTests, ranksTextsAsAWhole)
{
    const QString filler = u" lorem ipsum"_s.repeated(2'000);
    struct Case {
        QString text;
        QString typed;
        int rank;
    };
    const QList<Case> cases = {
        {u"Needle"_s + QString(20'000, u' '), u"needle"_s, 1000},
        {u"needle"_s + filler, u"needle"_s, 920},
        {u"a needle"_s + filler, u"needle"_s, 840},
        {filler + u" needle"_s, u"needle"_s, 840},
        {u"pineneedle"_s + filler + u" needle"_s, u"needle"_s, 840},
        {u"pine"_s + filler + u" pine_Needle"_s, u"needle"_s, 840},
        {u"a needle in"_s + filler, u"needle in"_s, 760},
        {filler + u" needle in"_s, u"needle in"_s, 760},
        {u"needle"_s + filler + u" in"_s, u"needle in"_s, 0},
        {u"in"_s + filler + u" needle"_s, u"needle in"_s, 0},
        {u"Đường phố"_s, u"duong"_s, 680},
        {u"José Mendes"_s, u"jose"_s, 680}, // though these letters are there without the accent, too
        {u"Lunch with José"_s, u"jose"_s, 600},
        {u"Pragmas"_s, u"prä"_s, 600}, // whoever types an accent means it
    };
    for (const auto& [text, typed, rank] : cases) {
        const QString id = copyText(text);
        const SourceAnswer answer = search(typed, 60);
        ASSERT_EQ(answer.results.size(), 1);
        EXPECT_EQ(answer.results.first().score, rank + 120 + 80 + 45) << text.left(10).toStdString();
        storage->deleteItem(id);
    }
}

TEST_F(ClipboardQueryTests, ranksAShortCopyWithAllWordsAboveALongOne)
{
    copyText(u"Server for the tests: db7.example.org, account reader"_s, 3h);
    copyText(u"the account, lorem ipsum "_s.repeated(20'000) + "server"_L1, 2h);
    const QList<UnifiedLauncherResult> found = search(u"account server"_s, 24).results;
    ASSERT_EQ(found.size(), 2);
    EXPECT_EQ(found[0].score, 0 + 200);
    EXPECT_EQ(found[1].score, 360 + 197);
}

TEST_F(ClipboardQueryTests, findsAndRanksAFileByItsName)
{
    const QString address = u"file:///home/Documents/Annual%20Report%20%C3%9Cbersicht.pdf"_s;
    copy(ClipboardFileURLContent{*Address::parse(address)});
    copyText(u"100%20report"_s); // a text means what it says
    const auto expectFound = [&] {
        for (const QString& typed : {u"annual"_s, u"report"_s, u"übersicht"_s})
            EXPECT_EQ(rows(search(typed, 24)), QStringList(address + u" 1085"_s)) << "below the file itself";
    };
    expectFound();
    storage->rebuildSearchIndex();
    expectFound();
    EXPECT_EQ(rows(search(u"documents"_s, 24)), QStringList(address + u" 605"_s)) << "below the folder itself";
}

TEST_F(ClipboardQueryTests, ranksWhatASnippetHasInsertedBelowTheSnippet)
{
    ClipboardCaptureEvent event;
    event.observedAt = now;
    event.sourceApplication.emplace(std::nullopt, QCoreApplication::applicationName());
    event.contents = {ClipboardTextContent{u"Meeting at 09:23"_s, {}}};
    const QString id = storage->persist(event).insertedItemIDs.value(0);

    LauncherServices services;
    services.productivityStore = std::make_shared<ProductivityStore>(ProductivityStorePaths(folder.path()));
    Snippet snippet;
    snippet.id = u"protocol"_s;
    snippet.name = u"Protocol"_s;
    snippet.keyword = u"meet"_s;
    snippet.content = u"Meeting at {{time}}"_s;
    services.productivityStore->upsertSnippet(snippet);
    for (const QString& typed : {u"meet"_s, u"mee"_s}) {
        const SourceAnswer snippets = snippetQuery({LauncherQueryRouter::route(typed)}, services)({});
        ASSERT_EQ(snippets.results.size(), 1);
        EXPECT_LT(search(typed, 24).results.value(0).score, snippets.results.first().score) << typed.toStdString();
    }
    EXPECT_EQ(rows(search(u"clip: meet"_s, 24)), QStringList(u"Meeting at 09:23 1165"_s));
    EXPECT_EQ(rows(search(u"meeting at 09:23"_s, 24)), QStringList(u"Meeting at 09:23 1245"_s)) << "typed whole";
    storage->setPinned(id, true);
    EXPECT_EQ(rows(search(u"meet"_s, 24)), QStringList(u"Meeting at 09:23 1345"_s));
}

TEST_F(ClipboardQueryTests, takesASumForNoWordsOfACopy)
{
    copyText(u"10 rolls, 0 buns, 1,5 l of milk, 2 eggs"_s);
    copyText(u"What is 10 / 0?"_s);
    EXPECT_EQ(rows(search(u"10 / 0"_s, 24)).size(), 1);
    EXPECT_EQ(rows(search(u"1,5 * 2"_s, 24)).size(), 0);
    EXPECT_EQ(rows(search(u"clip: 10 / 0"_s, 24)).size(), 2);
    EXPECT_EQ(rows(search(u"10 0"_s, 24)).size(), 2);
}

TEST_F(ClipboardQueryTests, takesAPriceThatIsReckonedWithForNoAnswer)
{
    copyText(u"Here are 3 bills, 50 pages in all: $1,234.50"_s, 2h);
    const QString price = copyText(u"$1,234.50\n"_s, 1h);
    storage->setPinned(price, true);
    copyText(u"M8×20 screws"_s, 3h);
    const auto count = [this](const QString& typed) { return search(typed, 24).results.size(); };
    for (const QString& typed : {u"$1,234.50*2"_s, u"$1,234.50 - 50"_s, u"$50/3"_s, u"50 € / 3"_s})
        EXPECT_EQ(count(typed), 0) << typed.toStdString();
    EXPECT_EQ(count(u"clip: $1,234.50 - 50"_s), 2);
    EXPECT_EQ(count(u"$1,234"_s), 2);
    EXPECT_EQ(count(u"m8*20"_s), 1);
}

TEST_F(ClipboardQueryTests, findsImagesByTheNameOfTheirRows)
{
    copyText(u"an image of you"_s, 2h);
    copyText(u"imagine"_s, 2h);
    copyImage("pixels");
    const auto count = [this](const QString& typed) { return search(typed, 24).results.size(); };
    EXPECT_EQ(count(u"clip: image"_s), 2);
    EXPECT_EQ(count(u"ima"_s), 3);
    EXPECT_EQ(count(u"images"_s), 1);
    EXPECT_EQ(count(u"image you"_s), 1);
    EXPECT_EQ(count(u"im"_s), 2);
    const SourceAnswer scarce = search(u"ima"_s, 2);
    ASSERT_EQ(scarce.results.size(), 2);
    EXPECT_EQ(std::ranges::count_if(scarce.results, isImage), 1) << "more texts than rows";
}

TEST_F(ClipboardQueryTests, listsTheNewestImagesAboveTextsThatHaveTheirName)
{
    for (int number = 0; number < 30; ++number) {
        copyImage("pixels" + QByteArray::number(number), 48h);
        copyText(u"https://example.org/images/%1"_s.arg(number), 1min);
    }
    storage->setPinned(copyImage("logo", 72h), true);
    for (const QString& typed : {u"ima"_s, u"images"_s, u"clip: image"_s}) {
        SourceAnswer found = search(typed, 100);
        std::ranges::stable_sort(found.results, std::greater(), &UnifiedLauncherResult::score);
        EXPECT_TRUE(isImage(found.results.front())) << typed.toStdString();
        found.results.resize(10);
        EXPECT_FALSE(std::ranges::all_of(found.results, isImage)) << typed.toStdString();
        constexpr int ofCommand = LauncherTextRanker::ofTitleStart + 80; // other sources add more
        EXPECT_LT(found.results.front().score, ofCommand) << "Return would paste, and not run what begins so";
    }
}
