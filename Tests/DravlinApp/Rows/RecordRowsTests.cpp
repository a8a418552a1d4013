#include "Rows/LauncherRows.h"

#include "Documents/WindowLayoutStore.h"
#include "DravlinApp/Actions/RecordTesting.h"
#include "DravlinApp/Dialogs.h"

using namespace Qt::StringLiterals;

namespace {

class RecordRowsTests : public RecordTesting {
protected:
    RecordRowsTests()
    {
        productivity.upsertQuicklink(quicklinkOf(u"Seeds"_s, u"https://seeds.example/{{query}}"_s));
        productivity.upsertSnippet(snippetOf(u"Seeds"_s, u"Dear {{arg}}"_s));
        workspace.upsertNote(noteOf(u"Seeds"_s));
        launcher.services().windowLayoutStore->upsert(
            {u"Seeds"_s, u"Seeds"_s, {0, 0, 1, 1}, DisplayRole::main, {}, {}, false, {}, {}});
    }

    QStringList listed() const
    {
        QStringList rows;
        for (const UnifiedLauncherResult& result : model.results())
            rows.append(result.id() + u' ' + QString::number(result.score));
        return rows;
    }
};

}

TEST_F(RecordRowsTests, areScoredByKindAndListedInTheirScopes)
{
    Snippet elsewhere = snippetOf(u"Seeds for one application"_s, u"text"_s);
    elsewhere.allowedBundleIdentifiers = {u"firefox"_s};
    productivity.upsertSnippet(elsewhere);

    rowFor(u"seeds"_s);
    EXPECT_FALSE(listed().join(u'\n').contains(elsewhere.name));
    EXPECT_EQ(listed().mid(0, 4),
        (QStringList{
            u"note:Seeds 1180"_s, u"window-layout:Seeds 1155"_s, u"quicklink:Seeds 1135"_s, u"snippet:Seeds 1130"_s}));
    EXPECT_EQ(rowFor(u"settings: ai providers"_s).score, 1110);
    for (const QString& scope : {u"link: "_s, u"note: seeds"_s, u"window: seeds"_s}) {
        rowFor(scope);
        EXPECT_EQ(listed().size(), 1) << scope.toStdString();
    }
    // Where an application can't have it, one can still edit it.
    EXPECT_EQ(rowFor(u"snip: seeds"_s).as<SnippetMatch>()->snippet.name, u"Seeds"_s);
    EXPECT_EQ(listed().size(), 2);
    EXPECT_EQ(rowFor(u"snip: application"_s).as<SnippetMatch>()->snippet.name, elsewhere.name);
    model.resetForPresentation(u"firefox"_s);
    rowFor(u"seeds"_s);
    EXPECT_TRUE(listed().join(u'\n').contains(elsewhere.name));
}

TEST_F(RecordRowsTests, becomeFavoritesAndGoAfterAQuestion)
{
    struct Case {
        QString typed, marked, question, deleted;
    };
    const Case cases[] = {
        {u"link: seeds"_s, u"Quicklink saved"_s, u"Delete Quicklink?"_s, u"Quicklink deleted"_s},
        {u"snip: seeds"_s, u"Snippet saved"_s, u"Delete Snippet?"_s, u"Snippet deleted"_s},
        {u"note: seeds"_s, u"Added to favorites"_s, u"Delete Note?"_s, u"Note deleted"_s},
        {u"window: seeds"_s, u"Window layout favorited"_s, u"Delete Window Layout?"_s, u"Window layout deleted"_s},
    };
    for (const auto& [typed, marked, title, deleted] : cases) {
        performAction(LauncherAction::toggleFavorite, rowFor(typed), launcher);
        ASSERT_TRUE(launcher.says(marked));
        const UnifiedLauncherResult row = model.results().value(0);
        EXPECT_TRUE(launcherMarks(row, launcher.services()).isFavorite);

        performAction(LauncherAction::remove, row, launcher);
        const OpenDialog question(title);
        EXPECT_TRUE(question.text().startsWith(u"“Seeds” will be removed from Dravlin."_s));
        question.press(u"Delete"_s);
        EXPECT_TRUE(launcher.says(deleted));
        EXPECT_EQ(listed(), QStringList());
    }
}

TEST_F(RecordRowsTests, becomeFavoritesAsTheyAreStoredByThen)
{
    const auto quicklink = rowFor(u"link: seeds"_s), snippet = rowFor(u"snip: seeds"_s);
    ProductivityStore elsewhere(ProductivityStorePaths::applicationSupport());
    elsewhere.upsertQuicklink(quicklinkOf(u"Seeds"_s, u"https://beans.example"_s));
    elsewhere.upsertSnippet(snippetOf(u"Seeds"_s, u"Dear all,"_s));
    performAction(LauncherAction::toggleFavorite, quicklink, launcher);
    ASSERT_TRUE(launcher.says(u"Quicklink saved"_s));
    performAction(LauncherAction::toggleFavorite, snippet, launcher);
    ASSERT_TRUE(launcher.says(u"Snippet saved"_s));
    const ProductivityDocument stored = productivity.snapshot();
    EXPECT_EQ(stored.quicklinks.value(0).target, u"https://beans.example"_s);
    EXPECT_EQ(stored.snippets.value(0).content, u"Dear all,"_s);
    EXPECT_TRUE(stored.quicklinks.value(0).favorite && stored.snippets.value(0).favorite);
}

TEST_F(RecordRowsTests, goOnBeingAskedAboutAfterAMistake)
{
    const auto isAsked = [this] { return model.workspacePreferences().confirmDestructiveActions; };
    const auto press = [this](const QString& typed) {
        EXPECT_TRUE(QTest::qWaitFor([this] { // the rows show what is stored
            return workspace.snapshot().preferences == model.workspacePreferences();
        }));
        performAction(LauncherAction::primary, rowFor(typed), launcher);
    };
    for (const auto& [button, staysAsked] : {std::pair(u"Cancel"_s, true), std::pair(u"Disable"_s, false)}) {
        press(u"disable"_s);
        EXPECT_TRUE(isAsked());
        OpenDialog(u"Disable Delete Confirmations?"_s).press(button);
        EXPECT_EQ(isAsked(), staysAsked);
    }
    press(u"enable delete"_s);
    EXPECT_TRUE(isAsked());
    press(u"settings: disable"_s);
    EXPECT_FALSE(isAsked());
}

TEST_F(RecordRowsTests, tellTheTruthAboutANoteThatHasVanished)
{
    const UnifiedLauncherResult row = rowFor(u"note: seeds"_s);
    workspace.deleteNote(u"Seeds"_s);
    performAction(LauncherAction::toggleFavorite, row, launcher);
    EXPECT_TRUE(launcher.says(u"Favorite action failed."_s));
    EXPECT_EQ(listed(), QStringList());

    model.setWorkspacePreferences({.confirmDestructiveActions = false});
    performAction(LauncherAction::remove, row, launcher);
    EXPECT_TRUE(launcher.says(u"Note deleted"_s));
}

TEST_F(RecordRowsTests, sayWhatKeepsThemFromActing)
{
    using enum LauncherAction;
    Snippet keyed = snippetOf(u"Letter"_s, u"{{arg}}"_s);
    keyed.keyword = u";l"_s;
    Snippet elsewhere = keyed;
    elsewhere.allowedBundleIdentifiers = {u"firefox"_s};
    const auto of = [](const Snippet& snippet) { return UnifiedLauncherResult{SnippetMatch{snippet, 0, {}}}; };
    const std::tuple<UnifiedLauncherResult, LauncherAction, QString> cases[] = {
        {rowFor(u"link: "_s), primary, u"This Quicklink needs an argument. Try: link: Seeds <text>"_s},
        {rowFor(u"link: "_s), copy, u"Quicklink needs a valid argument before it can be copied."_s},
        {{QuicklinkMatch{quicklinkOf(u"Script"_s, u"javascript:x"_s), 0, {}}}, primary,
            u"This Quicklink is invalid or unsafe."_s},
        {{QuicklinkMatch{quicklinkOf(u"Gone"_s, u"~/gone"_s), 0, {}}}, primary,
            u"Could not open this Quicklink. The file or folder doesn’t exist."_s},
        {rowFor(u"snip: "_s), primary, u"This Snippet needs an argument. Try: snip: Seeds <text>"_s},
        {of(keyed), primary, u"This Snippet needs an argument. Try: snip: ;l <text>"_s},
        {of(elsewhere), copy, u"This Snippet is not enabled for the target app."_s},
        {of(snippetOf(u"Quote"_s, u"{{selection}}"_s)), primary, u"No selected text is available in the target app."_s},
        {of(snippetOf(u"Wrap"_s, u"{{clipboard}}"_s)), primary, u"This Snippet needs text on the clipboard."_s},
    };
    for (const auto& [row, action, said] : cases) {
        performAction(action, row, launcher);
        EXPECT_TRUE(launcher.says(said));
        EXPECT_EQ(launcher.state, TestLauncher::State::open);
    }
}
