#include "DravlinStorage/Documents/DocumentTesting.h"

using WorkspaceStoreTests = DocumentTesting;

TEST_F(WorkspaceStoreTests, knowsWhatANoteMayBe)
{
    const RuleCase<LocalNote> cases[] = {
        {false, [](auto& text) { text.id.clear(); }},
        {false, [](auto& text) { text.title = u"\r\n"_s; }},
        {true, [](auto& text) { text.title = u' ' + bytes(1024) + u' '; }},
        {false, [](auto& text) { text.title = bytes(1025); }},
        {true, [](auto& text) { text.body = bytes(262'144); }},
        {false, [](auto& text) { text.body = bytes(262'145); }},
        {true, [](auto& text) { text.tags = QStringList(64, bytes(1024)); }},
        {false, [](auto& text) { text.tags = QStringList(65, u"a"_s); }},
        {false, [](auto& text) { text.tags = {bytes(1025)}; }},
        {false, [](auto& text) { text.tags = {QString()}; }},
    };
    for (const auto& rule : cases) {
        LocalNote text = note(u"a"_s);
        rule.change(text);
        EXPECT_EQ(failureOf([&] { workspace->upsertNote(text); }),
            rule.isValid ? QString() : uR"(invalidNote("%1"))"_s.arg(text.id))
            << "case " << &rule - cases;
    }
}

TEST_F(WorkspaceStoreTests, replacesANoteInPlaceAndKeepsItsAge)
{
    workspace->replaceDocument({1, many(1000, note({})), {}, {}});
    EXPECT_EQ(failureOf([this] { workspace->upsertNote(note(u"new"_s)); }), u"capacityExceeded"_s);

    const Date before = currentDate();
    const LocalNote stored = workspace->upsertNote({u"7"_s, u"Changed"_s, {}, {}, false, before, longAgo});
    EXPECT_EQ(stored.title, u"Changed"_s);
    EXPECT_EQ(stored.createdAt, longAgo);
    EXPECT_GE(stored.updatedAt, before);
    EXPECT_EQ(workspace->snapshot().notes.at(7), stored);
}

TEST_F(WorkspaceStoreTests, changesOnlyNotesThatAreThere)
{
    workspace->replaceDocument({1, many(3, note({})), {}, {}});
    const WorkspaceDocument before = workspace->snapshot();
    EXPECT_FALSE(workspace->setNoteFavorite(u"gone"_s, true));
    EXPECT_FALSE(workspace->deleteNote(u"gone"_s));
    EXPECT_EQ(workspace->snapshot(), before);

    EXPECT_TRUE(workspace->setNoteFavorite(u"2"_s, true));
    EXPECT_TRUE(workspace->deleteNote(u"0"_s));
    const QList<LocalNote> notes = WorkspaceStore(workspacePaths).snapshot().notes;
    ASSERT_EQ(idsOf(notes), u"1 2"_s);
    EXPECT_TRUE(notes[1].favorite);
    EXPECT_GT(notes[1].updatedAt, longAgo);
    EXPECT_FALSE(before.notes[2].favorite) << "a snapshot stays as it was taken";
}

TEST_F(WorkspaceStoreTests, findsTheSettingsAsTheyAreNow)
{
    const auto firstTheme = [this] { return workspace->searchIndex().settings(u"color scheme"_s, 1).at(0).title; };
    EXPECT_EQ(firstTheme(), u"Theme: System"_s);
    const WorkspacePreferences dark = {.theme = DravlinThemePreference::dark, .launcherOpacity = 0.8};
    workspace->setPreferences(dark);
    EXPECT_EQ(firstTheme(), u"Theme: Dark"_s);
    EXPECT_EQ(WorkspaceStore(workspacePaths).snapshot().preferences, dark);
}
