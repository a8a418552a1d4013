#include "Actions/CommandDispatch.h"
#include "DravlinApp/Actions/RecordTesting.h"
#include "DravlinApp/Dialogs.h"
#include "DravlinApp/Viewer.h"
#include "Look/Drafts.h"
#include "Rows/LauncherRows.h"

using namespace Qt::StringLiterals;

namespace {

using Fields = QList<std::pair<QString, QString>>;

class RecordFormsTests : public RecordTesting {
protected:
    OpenDialog filled(const QString& command, const QString& title, const Fields& fields)
    {
        performCommand(launcher, CommandID{command});
        const OpenDialog form(title);
        for (const auto& [label, text] : fields)
            form.fill(label, text);
        return form;
    }
};

}

TEST_F(RecordFormsTests, saveANoteAsItWasTypedAndEditItAgain)
{
    const OpenDialog form = filled(u"notes.add"_s, u"New Note"_s,
        {{u"Title"_s, u" Seeds "_s}, {u"Tags"_s, u" Work,work,,Home، خانه、家  "_s}, {u"Body"_s, u"\n beans \n"_s}});
    form.press(u"Favorite"_s);
    form.press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Note saved"_s));
    EXPECT_FALSE(form.isOpen());
    EXPECT_EQ(model.query(), u"note: "_s);
    const LocalNote saved = workspace.snapshot().notes.value(0);
    EXPECT_EQ(saved,
        (LocalNote{saved.id.toUpper(), u"Seeds"_s, u"\n beans \n"_s, {u"Work"_s, u"Home"_s, u"خانه"_s, u"家"_s}, true,
            saved.createdAt, saved.updatedAt}));
    EXPECT_GT(saved.createdAt, currentDate() - std::chrono::hours(1));

    performAction(LauncherAction::primary, rowFor(u"beans"_s), launcher);
    const OpenDialog again(u"Edit Note"_s);
    EXPECT_EQ(again.value(u"Tags"_s), u"Work, Home, خانه, 家"_s);
    again.press(u"Favorite"_s);
    again.press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Note saved"_s));
    LocalNote expected = saved;
    expected.favorite = false;
    expected.updatedAt = workspace.snapshot().notes.value(0).updatedAt;
    EXPECT_EQ(workspace.snapshot().notes, QList{expected});
}

TEST_F(RecordFormsTests, selectTheNewRecordWhereverItIsListed)
{
    workspace.upsertNote(noteOf(u"Before it"_s));
    workspace.setNoteFavorite(u"Before it"_s, true);
    performAction(LauncherAction::primary, rowFor(u"new note"_s), launcher); // which selects the command's row
    const OpenDialog form(u"New Note"_s);
    form.fill(u"Title"_s, u"Seeds"_s);
    form.press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Note saved"_s));
    EXPECT_EQ(model.results().value(0).id(), u"note:Before it"_s);
    EXPECT_EQ(model.selectedResult()->id(), "note:"_L1 + workspace.snapshot().notes.value(1).id);
}

// Else the next Return would insert another one.
TEST_F(RecordFormsTests, selectTheNewSnippetHoweverManyThereAre)
{
    for (int number = 100; number < 150; ++number)
        productivity.upsertSnippet(snippetOf(QString::number(number), u"text"_s));
    filled(
        u"productivity.add-snippet"_s, u"New Snippet"_s, {{u"Name"_s, u"Yours sincerely"_s}, {u"Content"_s, u"text"_s}})
        .press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Snippet saved"_s));
    ASSERT_TRUE(model.selectedResult());
    EXPECT_EQ(model.selectedResult()->as<SnippetMatch>()->snippet.name, u"Yours sincerely"_s);

    // This one is for another application.
    const Viewer viewer;
    filled(u"productivity.add-snippet"_s, u"New Snippet"_s,
        {{u"Name"_s, u"Yours sincerely, Ann"_s}, {u"Content"_s, u"text"_s}, {u"Allowed apps"_s, u"Viewer"_s}})
        .press(u"Save"_s);
    EXPECT_TRUE(QTest::qWaitFor([this] {
        const auto* const selected = model.selectedResult();
        return selected && selected->as<SnippetMatch>()->snippet.name == u"Yours sincerely, Ann"_s;
    }));
    EXPECT_EQ(productivity.snapshot().snippets.size(), 52) << "neither takes the place of another";
}

TEST_F(RecordFormsTests, saveAQuicklinkAndEditItWhereItWasFound)
{
    filled(u"productivity.add-quicklink"_s, u"New Quicklink"_s,
        {{u"Name"_s, u" Search plans "_s}, {u"Target"_s, u" ~/plans "_s}, {u"Kind"_s, u"File / Folder"_s},
            {u"Aliases"_s, u"g, G, search"_s}, {u"Tags"_s, u"docs"_s}, {u"Hotkey"_s, u"  "_s}})
        .press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Quicklink saved"_s));
    EXPECT_EQ(model.query(), u"link: g"_s) << "behind “search”, “plans” would be an argument";
    Quicklink saved = productivity.snapshot().quicklinks.value(0);
    EXPECT_EQ(saved,
        (Quicklink{saved.id, u"Search plans"_s, QuicklinkTargetKind::file, u"~/plans"_s, {u"g"_s, u"search"_s},
            {u"docs"_s}, std::nullopt, false, saved.createdAt, saved.updatedAt}));

    performAction(LauncherAction::edit, rowFor(u"plans"_s), launcher);
    const OpenDialog again(u"Edit Quicklink"_s);
    again.fill(u"Hotkey"_s, u" F5 "_s);
    again.press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Quicklink saved"_s));
    EXPECT_EQ(model.query(), u"plans"_s);
    saved.hotkey = u"F5"_s;
    saved.updatedAt = productivity.snapshot().quicklinks.value(0).updatedAt;
    EXPECT_EQ(productivity.snapshot().quicklinks, QList{saved});
}

TEST_F(RecordFormsTests, saveASnippetOfOneBlankAndCountItsRevisions)
{
    const Viewer viewer;
    filled(u"productivity.add-snippet"_s, u"New Snippet"_s,
        {{u"Name"_s, u"Gap"_s}, {u"Keyword"_s, u" ;g "_s}, {u"Aliases"_s, u"space"_s}, {u"Tags"_s, u"a, b"_s},
            {u"Allowed apps"_s, u"Viewer"_s}, {u"Hotkey"_s, u"F6"_s}, {u"Content"_s, u" "_s}})
        .press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Snippet saved"_s));
    Snippet saved = productivity.snapshot().snippets.value(0);
    EXPECT_EQ(saved,
        (Snippet{saved.id, u"Gap"_s, u";g"_s, u" "_s, {u"space"_s}, {u"a"_s, u"b"_s}, {u"Viewer"_s}, u"F6"_s, false, 1,
            saved.createdAt, saved.updatedAt}));

    model.resetForPresentation(u"viewer"_s);
    performAction(LauncherAction::edit, rowFor(u"snip: gap"_s), launcher);
    OpenDialog(u"Edit Snippet"_s).press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Snippet saved"_s));
    saved.version = 2;
    saved.updatedAt = productivity.snapshot().snippets.value(0).updatedAt;
    EXPECT_EQ(productivity.snapshot().snippets, QList{saved});
}

TEST_F(RecordFormsTests, keepAllThatWasTypedWhoeverRefusesIt)
{
    struct Case {
        QString command, title;
        Fields fields;
        QString warning, text;
    };
    const QString note = u"notes.add"_s, quicklink = u"productivity.add-quicklink"_s,
                  snippet = u"productivity.add-snippet"_s;
    const QString tooLong(3000, u'x');
    const Case cases[] = {
        {note, u"New Note"_s, {{u"Title"_s, u"  "_s}, {u"Body"_s, u"an hour's work"_s}}, u"Cannot Save Note"_s,
            u"A note title is required."_s},
        {note, u"New Note"_s, {{u"Title"_s, tooLong}}, u"Cannot Save Note"_s,
            u"Note could not be saved. Its title is empty or longer than 1 KiB."_s},
        {note, u"New Note"_s, {{u"Title"_s, u"Novel"_s}, {u"Body"_s, QString(256 * 1024 + 1, u'x')}},
            u"Cannot Save Note"_s, u"Note could not be saved. Its text is longer than 256 KiB."_s},
        {quicklink, u"New Quicklink"_s, {{u"Name"_s, u"Docs"_s}}, u"Cannot Save"_s,
            u"Quicklink name and target are required."_s},
        {quicklink, u"New Quicklink"_s, {{u"Name"_s, u"Docs"_s}, {u"Target"_s, u"docs.example.org"_s}},
            u"Cannot Save"_s,
            u"Quicklink could not be saved. A URL must be complete, as in https://docs.example.org, hold no spaces and run no script."_s},
        {quicklink, u"New Quicklink"_s, {{u"Name"_s, u"Docs"_s}, {u"Target"_s, u"~/Documents"_s}}, u"Cannot Save"_s,
            u"Quicklink could not be saved. Its target is a path: choose File / Folder as its kind."_s},
        {quicklink, u"New Quicklink"_s, {{u"Name"_s, u"Docs"_s}, {u"Target"_s, u"https://docs.example.org/?q=%s"_s}},
            u"Cannot Save"_s,
            u"Quicklink could not be saved. Write {{query}} in place of %s, where the typed text belongs."_s},
        {snippet, u"New Snippet"_s, {{u"Name"_s, u"Empty"_s}}, u"Cannot Save"_s,
            u"Snippet name and content are required."_s},
        {snippet, u"New Snippet"_s, {{u"Name"_s, tooLong}, {u"Content"_s, u"text"_s}}, u"Cannot Save"_s,
            u"Snippet could not be saved. Its name is empty or longer than 2 KiB."_s},
        {snippet, u"New Snippet"_s,
            {{u"Name"_s, u"Offer"_s}, {u"Content"_s, u"text"_s}, {u"Allowed apps"_s, u"Wrter"_s}}, u"Cannot Save"_s,
            u"Snippet could not be saved. No installed application is called “Wrter”."_s},
    };
    for (const auto& [command, title, fields, warningTitle, text] : cases) {
        const OpenDialog form = filled(command, title, fields);
        EXPECT_EQ(form.refusal(warningTitle), text);
        for (const auto& [label, typed] : fields) {
            EXPECT_EQ(form.value(label), typed);
            form.fill(label, typed); // it is the user's again
        }
        form.press(u"Cancel"_s);
        EXPECT_EQ(model.query(), QString());
    }
}

TEST_F(RecordFormsTests, forgetWhatWasTypedAboutADeletedNote)
{
    workspace.upsertNote(noteOf(u"Seeds"_s));
    performAction(LauncherAction::edit, rowFor(u"seeds"_s), launcher);
    const OpenDialog form(u"Edit Note"_s);
    form.fill(u"Body"_s, u"a secret"_s);
    form.cancel();
    EXPECT_EQ(Drafts::kept({u"note"_s, u"Seeds"_s}).value(0).typed.value(u"Body"_s), u"a secret"_s);

    performAction(LauncherAction::remove, rowFor(u"seeds"_s), launcher);
    OpenDialog(u"Delete Note?"_s).press(u"Delete"_s);
    ASSERT_TRUE(launcher.says(u"Note deleted"_s));
    EXPECT_TRUE(Drafts::kept({u"note"_s, u"Seeds"_s}).isEmpty());
}

TEST_F(RecordFormsTests, leaveAloneWhatASyncHasChangedMeanwhile)
{
    LocalNote older = noteOf(u"Seeds"_s, u"peas"_s), newer = noteOf(u"Seeds"_s, u"peas and beans"_s);
    older.tags = {u" Garden"_s}; // an import may do that, and the form trims it
    newer.tags = {u"May"_s};
    newer.favorite = true;
    workspace.upsertNote(older);
    performAction(LauncherAction::edit, rowFor(u"seeds"_s), launcher);
    OpenDialog form(u"Edit Note"_s);
    WorkspaceStore elsewhere(WorkspaceStorePaths::applicationSupport());
    elsewhere.upsertNote(newer);
    form.fill(u"Title"_s, u"Seeds in May"_s);
    form.press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Note saved"_s));
    const LocalNote both = workspace.snapshot().notes.value(0);
    EXPECT_EQ(both.title + u'/' + both.body, u"Seeds in May/peas and beans"_s);
    EXPECT_EQ(both.tags, newer.tags);
    EXPECT_TRUE(both.favorite);

    performAction(LauncherAction::edit, rowFor(u"seeds"_s), launcher);
    form = OpenDialog(u"Edit Note"_s);
    elsewhere.deleteNote(u"Seeds"_s);
    form.fill(u"Title"_s, u"Seeds in June"_s);
    form.press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"Note saved"_s));
    const LocalNote whole = workspace.snapshot().notes.value(0);
    EXPECT_EQ(whole.title + u'/' + whole.body, u"Seeds in June/peas and beans"_s);
}

TEST_F(RecordFormsTests, saveAtTheSecondTryWhatTheDiskRefusedAtTheFirst)
{
    const OpenDialog form = filled(u"notes.add"_s, u"New Note"_s, {{u"Title"_s, u"Seeds"_s}});
    const QString reason = preventWriting<WorkspaceStore>();
    form.press(u"Save"_s);
    OpenDialog(u"Cannot Save Note"_s).press(u"OK"_s);
    EXPECT_EQ(model.statusMessage(), u"Note could not be saved."_s + reason);

    ASSERT_TRUE(QFile::remove(WorkspaceStorePaths::applicationSupport().root));
    form.press(u"Save"_s);
    EXPECT_TRUE(launcher.says(u"Note saved"_s));
    EXPECT_EQ(workspace.snapshot().notes.size(), 1);
}
