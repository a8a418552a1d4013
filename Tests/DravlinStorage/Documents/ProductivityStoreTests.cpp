#include "DravlinStorage/Documents/DocumentTesting.h"

class ProductivityStoreTests : public DocumentTesting {
protected:
    static QString faultOf(const QList<Quicklink>& quicklinks, const QList<Snippet>& snippets)
    {
        return failureOf([&] { ProductivityStore::validateDocument({1, quicklinks, snippets, {}}); });
    }
};

TEST_F(ProductivityStoreTests, knowsWhatAQuicklinkMayBe)
{
    const RuleCase<Quicklink> cases[] = {
        {false, [](auto& link) { link.id.clear(); }},
        {false, [](auto& link) { link.id = bytes(2049); }},
        {false, [](auto& link) { link.title = u" \n"_s; }},
        {true, [](auto& link) { link.title = u' ' + bytes(2048) + u' '; }},
        {false, [](auto& link) { link.title = bytes(2049); }},
        {true, [](auto& link) { link.target = " a:"_L1 + bytes(16'382); }},
        {false, [](auto& link) { link.target = "a:"_L1 + bytes(16'383); }},
        {true, [](auto& link) { link.target = u"https://example.org/?q={{query}}"_s; }},
        {false, [](auto& link) { link.target = u"docs.example.org"_s; }},
        {false, [](auto& link) { link.target = u"JavaScript:{{argument}}"_s; }},
        {true, [](auto& link) { link.target = u"~/My Files"_s, link.targetKind = QuicklinkTargetKind::file; }},
        {true, [](auto& link) { link.aliases = link.tags = QStringList(64, u" "_s); }},
        {false, [](auto& link) { link.aliases = QStringList(65, u"a"_s); }},
        {false, [](auto& link) { link.tags = {QString()}; }},
        {true, [](auto& link) { link.hotkey = QString(); }},
        {false, [](auto& link) { link.hotkey = bytes(2049); }},
    };
    for (const auto& rule : cases) {
        Quicklink link = quicklink(u"a"_s);
        rule.change(link);
        EXPECT_EQ(faultOf({link}, {}), rule.isValid ? QString() : uR"(invalidQuicklink("%1"))"_s.arg(link.id))
            << "case " << &rule - cases;
    }
}

TEST_F(ProductivityStoreTests, knowsWhatASnippetMayBe)
{
    const RuleCase<Snippet> cases[] = {
        {false, [](auto& text) { text.id.clear(); }},
        {false, [](auto& text) { text.name = u" "_s; }},
        {true, [](auto& text) { text.name = bytes(2048); }},
        {false, [](auto& text) { text.name = u' ' + bytes(2048); }},
        {true, [](auto& text) { text.content = u" "_s; }},
        {false, [](auto& text) { text.content.clear(); }},
        {true, [](auto& text) { text.content = bytes(262'144); }},
        {false, [](auto& text) { text.content = bytes(262'145); }},
        {false, [](auto& text) { text.version = Json::decode<Snippet::Version>("0"); }},
        {false, [](auto& text) { text.aliases = {bytes(2049)}; }},
        {false, [](auto& text) { text.tags = QStringList(65, u"a"_s); }},
        {false, [](auto& text) { text.allowedBundleIdentifiers = {QString()}; }},
        {true, [](auto& text) { text.keyword = text.hotkey = QString(); }},
        {false, [](auto& text) { text.keyword = bytes(2049); }},
        {false, [](auto& text) { text.hotkey = bytes(2049); }},
    };
    for (const auto& rule : cases) {
        Snippet text = snippet(u"a"_s);
        rule.change(text);
        EXPECT_EQ(faultOf({}, {text}), rule.isValid ? QString() : uR"(invalidSnippet("%1"))"_s.arg(text.id))
            << "case " << &rule - cases;
    }
}

TEST_F(ProductivityStoreTests, wantsEachIdentifierOnceInItsKind)
{
    EXPECT_EQ(faultOf({quicklink(u"a"_s)}, {snippet(u"a"_s)}), QString());
    EXPECT_EQ(faultOf({}, {snippet(u"a"_s), snippet(u"a"_s, {})}), uR"(duplicateIdentifier("a"))"_s);
}

TEST_F(ProductivityStoreTests, replacesInPlaceEvenWhenFull)
{
    productivity->replaceDocument({1, many(5000, quicklink({})), many(5000, snippet({})), {}});
    EXPECT_EQ(failureOf([this] { productivity->upsertQuicklink(quicklink(u"new"_s)); }), u"capacityExceeded"_s);
    EXPECT_EQ(failureOf([this] { productivity->upsertSnippet(snippet(u"new"_s)); }), u"capacityExceeded"_s);

    const Date before = currentDate();
    Quicklink changed = quicklink(u"7"_s, u"Changed"_s);
    changed.createdAt = before;
    const Quicklink stored = productivity->upsertQuicklink(changed);
    EXPECT_GE(stored.updatedAt, before);
    changed.updatedAt = stored.updatedAt;
    EXPECT_EQ(stored, changed);
    EXPECT_EQ(productivity->snapshot().quicklinks.at(7), changed);
}

TEST_F(ProductivityStoreTests, raisesTheVersionOfAReplacedSnippet)
{
    constexpr qint64 largest = std::numeric_limits<qint64>::max();
    // as given and as stored, one after the other
    const std::pair<qint64, qint64> versions[] = {{3, 3}, {1, 4}, {9, 9}, {9, 10}, {largest, largest}, {1, largest}};
    for (const auto& [given, stored] : versions) {
        Snippet text = snippet(u"a"_s);
        text.version = given;
        EXPECT_EQ(qint64(productivity->upsertSnippet(text).version), stored);
        EXPECT_EQ(qint64(ProductivityStore(productivityPaths).snapshot().snippets.at(0).version), stored);
    }
}

TEST_F(ProductivityStoreTests, deletesWithinOneKind)
{
    productivity->replaceDocument({1, many(3, quicklink({})), {snippet(u"1"_s), snippet(u"s"_s)}, {}});
    const ProductivityDocument before = productivity->snapshot();
    EXPECT_FALSE(productivity->deleteQuicklink(u"s"_s));
    EXPECT_FALSE(productivity->deleteSnippet(u"0"_s));
    EXPECT_EQ(productivity->snapshot(), before) << "not even dated anew";

    EXPECT_TRUE(productivity->deleteQuicklink(u"1"_s));
    EXPECT_TRUE(productivity->deleteSnippet(u"s"_s));
    const ProductivityDocument after = ProductivityStore(productivityPaths).snapshot();
    EXPECT_EQ(idsOf(after.quicklinks), u"0 2"_s);
    EXPECT_EQ(idsOf(after.snippets), u"1"_s);
}
