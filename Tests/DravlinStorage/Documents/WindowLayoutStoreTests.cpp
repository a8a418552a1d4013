#include "DravlinStorage/Documents/DocumentTesting.h"

using WindowLayoutStoreTests = DocumentTesting;

TEST_F(WindowLayoutStoreTests, knowsWhatALayoutMayBe)
{
    const RuleCase<SavedWindowLayout> cases[] = {
        {false, [](auto& saved) { saved.id.clear(); }},
        {false, [](auto& saved) { saved.name = u" \n"_s; }},
        {true, [](auto& saved) { saved.name = u' ' + bytes(512) + u' '; }},
        {false, [](auto& saved) { saved.name = bytes(513); }},
        {false, [](auto& saved) { saved.normalizedRect.x = 0.6; }},
        {true, [](auto& saved) { saved.aliases = saved.tags = QStringList(32, bytes(1024)); }},
        {false, [](auto& saved) { saved.tags = QStringList(33, u"a"_s); }},
        {false, [](auto& saved) { saved.aliases = {bytes(1025)}; }},
        {true, [](auto& saved) { saved.displayPreference = NamedDisplay{u" "_s}; }},
        {false, [](auto& saved) { saved.displayPreference = NamedDisplay(); }},
        {false, [](auto& saved) { saved.displayPreference = IdentifiedDisplay(u"7"_s, QString()); }},
        {false, [](auto& saved) { saved.displayPreference = IdentifiedDisplay(bytes(1025), u"Projector"_s); }},
    };
    for (const auto& rule : cases) {
        SavedWindowLayout saved = layout(u"a"_s);
        rule.change(saved);
        EXPECT_EQ(failureOf([&] { layouts->upsert(saved); }),
            rule.isValid ? QString() : uR"(invalidLayout("%1"))"_s.arg(saved.id))
            << "case " << &rule - cases;
    }
}

TEST_F(WindowLayoutStoreTests, keepsUpTo128InTheirOrder)
{
    layouts->replaceDocument({1, many(128, layout({})), {}});
    EXPECT_EQ(failureOf([this] { layouts->upsert(layout(u"new"_s)); }), u"capacityExceeded"_s);

    SavedWindowLayout changed = layout(u"7"_s);
    changed.createdAt = currentDate();
    const SavedWindowLayout stored = layouts->upsert(changed);
    EXPECT_EQ(stored.createdAt, changed.createdAt);
    EXPECT_GE(stored.updatedAt, changed.createdAt);
    EXPECT_EQ(layouts->snapshot().layouts.at(7), stored);

    EXPECT_TRUE(layouts->deleteLayout(u"0"_s));
    EXPECT_FALSE(layouts->deleteLayout(u"0"_s));
    EXPECT_FALSE(layouts->setFavorite(u"0"_s, true));
    EXPECT_TRUE(layouts->setFavorite(u"9"_s, true));
    layouts->upsert(layout(u"new"_s));
    const WindowLayoutStore reopened(layoutPaths);
    EXPECT_EQ(reopened.snapshot().layouts.last().id, u"new"_s);
    EXPECT_EQ(reopened.searchIndex().search({}, 1).at(0).layout.id, u"9"_s);
}
