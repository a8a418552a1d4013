#include "ClipboardRecords/ClipboardStorageError.h"
#include "ClipboardSearch/ClipboardSearchTerms.h"
#include "Database/DatabaseConnection.h"
#include "DravlinStorage/Clipboard/ClipboardStorageTesting.h"

#include <random>

using namespace Qt::StringLiterals;

class ClipboardSearchTests : public ClipboardStorageTesting { };

TEST_F(ClipboardSearchTests, findsItemsByHowTheirWordsBegin)
{
    ClipboardCaptureEvent captured = event({});
    captured.sourceApplication = ClipboardSourceApplication(u"org.example.Editor"_s, u"Scratchpad"_s);
    for (const QString& text : {u"Café au lait"_s, u"1️⃣ 👍🏽"_s, u"東京タワー"_s, QString(300, u'x')})
        captured.contents.append(ClipboardTextContent{text, {}});
    const QStringList ids = storage.persist(captured).insertedItemIDs;
    const QString image = persistImage("image");
    EXPECT_TRUE(storage.updateOCREnrichment(image, ClipboardEnrichmentState::ocrComplete, u"The invoice"_s));

    struct Case {
        QString text;
        QStringList expected;
    };
    const Case cases[] = {
        {u"cafe"_s, {ids[0]}},
        {u" CAF  LAI "_s, {ids[0]}},
        {u"lait ca c"_s, {ids[0]}},
        {u"afe"_s, {}},
        {u"cafe invoice"_s, {}},
        {u"👍"_s, {ids[1]}},
        {u"*️⃣"_s, {}},
        {u"東京"_s, {ids[2]}},
        {u"タワー"_s, {ids[2]}},
        {QString(200, u'x'), {ids[3]}},
        {u"inv"_s, {image}},
        {u"?!"_s, {}},
        {u"editor scratch"_s, ids},
        {u" \n"_s, ids + QStringList(image)},
    };
    for (const auto& [text, expected] : cases) {
        QSet<QString> found;
        for (const StoredClipboardItem& item : storage.search({.text = text}))
            found.insert(item.id);
        EXPECT_EQ(found, QSet<QString>(expected.begin(), expected.end())) << text.toStdString();
    }
}

TEST_F(ClipboardSearchTests, findsWordsThatAreWrittenOntoOthers)
{
    const struct {
        QString text;
        QStringList found, notFound;
    } cases[] = {
        {u"締切は２０２６年12月31日、人々はﾀﾜｰへ"_s, {u"人々"_s, u"タワー"_s, u"12月31日"_s, u"切は2026"_s},
            {u"2月"_s, u"31年"_s}},
        {u"订单号是AB88231507"_s, {u"订单"_s, u"单号"_s, u"ab8823"_s}, {u"8823"_s, u"单是"_s}},
        {u"พรุ่งนี้มีประชุมที่บ้าน"_s, {u"ประชุม"_s, u"บ้าน"_s}, {u"งาน"_s}},
        {u"휴대전화 번호"_s, {u"휴대"_s, u"번호"_s}, {u"전화"_s}}, // Korean has blanks
        {u"رقم الهاتف ١٤٠٥، ولد من القاهرة"_s, {u"هاتف"_s, u"1405"_s, u"قاهره"_s}, {u"لد"_s, u"اتف"_s}},
        {u"הכתובת בתל אביב"_s, {u"כתובת"_s, u"תל אביב"_s}, {u"תובת"_s}},
        {u"the inbox"_s, {u"inbox"_s}, {u"box"_s}},
    };
    for (const auto& [text, found, notFound] : cases) {
        const QStringList ids = storage.persist(event({ClipboardTextContent{text, {}}})).insertedItemIDs;
        for (const QString& typed : found + notFound) {
            const auto items = storage.search({.text = typed});
            const bool isFound = std::ranges::any_of(items, [&](const auto& item) { return ids.contains(item.id); });
            EXPECT_EQ(isFound, found.contains(typed)) << typed.toStdString() << " in " << text.toStdString();
        }
    }
}

TEST_F(ClipboardSearchTests, findsItemsAgainAfterTheTermsAreRebuilt)
{
    const QString id = storage.persist(event({ClipboardTextContent{u"Some text"_s, {}}})).insertedItemIDs.first();
    persistImage("image");
    DatabaseConnection other(storage.paths().database);
    other.execute("UPDATE clipboard_search_terms SET term = 'stale' WHERE term = 'some'");
    ASSERT_EQ(storage.search({.text = u"stale"_s}).size(), 1);
    storage.writeNextTermsAsTyped(); // which makes indexes
    const auto indexes = [&] {
        return other.first<QString>("SELECT group_concat(name) FROM (SELECT name FROM sqlite_master"
                                    " WHERE tbl_name = 'clipboard_search_terms' ORDER BY name)");
    };
    const auto before = indexes();

    EXPECT_EQ(storage.rebuildSearchIndex(), 2);
    storage.validateSearchIndex();
    EXPECT_EQ(indexes(), before);
    EXPECT_EQ(storage.search({.text = u"stale"_s}).size(), 0);
    EXPECT_EQ(storage.search({.text = u"some text"_s}).size(), 1);
    storage.deleteItem(id);
    EXPECT_EQ(other.first<qint64>("SELECT COUNT(*) FROM clipboard_search_terms"), 0) << "terms go with their item";
}

TEST_F(ClipboardSearchTests, failsAtAKindThatItDoesNotKnow)
{
    persistImage("image");
    DatabaseConnection(storage.paths().database).execute("UPDATE clipboard_items SET content_kind = 'fileURL'");
    EXPECT_EQ(errorOf<ClipboardStorageError>([&] { storage.search({}); }), ClipboardStorageError::unknownContentKind);
}

// Each further word must not multiply the work, and nothing may limit their number.
TEST_F(ClipboardSearchTests, takesAnyNumberOfWords)
{
    QString text;
    for (int number = 0; number < 3'000; ++number)
        text += QChar(u'a' + number % 26) + QString::number(number) + u' ';
    storage.persist(event({ClipboardTextContent{text, {}}}));
    EXPECT_EQ(storage.search({.text = u"a b c d e f g h i j k l m n o p q r s t u v w x y z"_s}).size(), 1);
    EXPECT_EQ(storage.search({.text = text}).size(), 1);
    EXPECT_EQ(storage.search({.text = text + u"missing"_s}).size(), 0);
}

// Searches take different ways, depending on how frequent their words are. All must lead to the same page.
TEST_F(ClipboardSearchTests, answersAsIfItLookedAtEveryItem)
{
    constexpr int itemCount = 1'500;
    std::mt19937 random(1);
    const auto below = [&](int end) { return std::uniform_int_distribution(0, end - 1)(random); };
    const QStringList words = u"a b ab c 京 abc ba d 東京 bab e f 京都 dab g h dabb i 東 gab k"_s.split(u' ');
    const auto anyWord = [&] { return words[below(1 + below(int(words.size())))]; };
    ClipboardCaptureEvent captured = event({});
    for (int index = 0; index < itemCount; ++index) {
        QString text = QString::number(index);
        for (int count = below(8); count > 0; --count)
            text += u' ' + anyWord();
        captured.contents.append(ClipboardTextContent{text, {}});
    }
    storage.persist(captured);
    DatabaseConnection(storage.paths().database)
        .execute("UPDATE clipboard_items SET last_captured_at = rowid * 7 % 300, pinned = rowid % 41 = 0,"
                 " favorite = rowid % 5 = 0, source_bundle_id = rowid % 3,"
                 " content_kind = CASE rowid % 4 WHEN 0 THEN 'url' WHEN 1 THEN 'color' ELSE 'text' END");

    struct IndexedItem {
        StoredClipboardItem item;
        QStringList terms;
    };
    std::vector<IndexedItem> items;
    for (qint64 offset = 0; offset < itemCount; offset += ClipboardSearchQuery::maximumLimit) {
        for (const StoredClipboardItem& item : storage.search({.limit = 1'000, .offset = offset}))
            items.push_back({item, normalizedSearchTerms({item.normalizedText})});
    }
    ASSERT_EQ(items.size(), itemCount);

    const auto expected = [&](const ClipboardSearchQuery& query) {
        const QStringList terms = normalizedSearchTerms({query.text});
        const bool areFavoritesFirst = query.sortOrder == ClipboardSortOrder::pinnedFavoriteRecency;
        std::map<std::tuple<bool, bool, Date::rep, QString>, QString> found;
        for (const auto& [item, itemTerms] : items) {
            const bool hasAllTerms = std::all_of(terms.begin(), terms.end(), [&, &own = itemTerms](const auto& term) {
                return std::any_of(own.begin(), own.end(), [&](const QString& one) {
                    return isHalfSentence(term) ? one.contains(term) : one.startsWith(term);
                });
            });
            if (hasAllTerms && (query.contentKinds.empty() || query.contentKinds.contains(item.contentKind))
                && item.sourceBundleID == query.sourceBundleID.value_or(*item.sourceBundleID)
                && item.lastCapturedAt >= query.capturedFrom.value_or(Date::min())
                && item.lastCapturedAt <= query.capturedThrough.value_or(Date::max())
                && item.pinned == query.pinned.value_or(item.pinned)
                && item.favorite == query.favorite.value_or(item.favorite))
                found[{!item.pinned, areFavoritesFirst && !item.favorite,
                    -item.lastCapturedAt.time_since_epoch().count(), item.id}] = item.id;
        }
        QStringList ids;
        for (const auto& [place, id] : found)
            ids.append(id);
        return ids.mid(query.offset, query.limit);
    };

    for (int round = 0; round < 500; ++round) {
        ClipboardSearchQuery query{.limit = 1 + below(200), .offset = below(3) == 0 ? below(400) : 0};
        for (int count = below(4); count > 0; --count)
            query.text = query.text.value_or(QString()) + anyWord() + u' ';
        if (below(4) == 0)
            query.contentKinds = {StoredClipboardContentKind::url, StoredClipboardContentKind::text};
        if (below(4) == 0)
            query.sourceBundleID = QString::number(below(3));
        if (below(4) == 0)
            query.capturedFrom = Date(std::chrono::seconds(below(300)));
        if (below(4) == 0)
            query.capturedThrough = Date(std::chrono::seconds(below(300)));
        if (below(6) == 0)
            query.pinned = below(2) == 0;
        if (below(6) == 0)
            query.favorite = below(2) == 0;
        if (below(2) == 0)
            query.sortOrder = ClipboardSortOrder::pinnedRecency;

        QStringList found;
        for (const StoredClipboardItem& item : storage.search(query))
            found.append(item.id);
        ASSERT_EQ(found, expected(query)) << "round " << round << ": " << query.text.value_or(QString()).toStdString();
    }
}
