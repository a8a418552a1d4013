#include "Rows/LauncherRows.h"

#include "Documents/WindowLayoutStore.h"
#include "DravlinApp/Actions/RecordTesting.h"
#include "DravlinApp/Dialogs.h"
#include "DravlinApp/OtherWindow.h"
#include "DravlinApp/Viewer.h"
#include "Recording/UserDefaultsClipboardExclusionStore.h"
#include "Support/ClipboardOwner.h"

#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace {

class RecordRowsDesktopTests : public RecordTesting {
protected:
    static QByteArray clipboardText() { return outputOf(u"xclip"_s, {u"-o"_s, u"-selection"_s, u"clipboard"_s}); }
    // As password managers tell every history.
    static bool isSecret()
    {
        return outputOf(
                   u"xclip"_s, {u"-o"_s, u"-selection"_s, u"clipboard"_s, u"-target"_s, u"x-kde-passwordManagerHint"_s})
            == "secret";
    }
};

}

TEST_F(RecordRowsDesktopTests, copyWhatTheyStandFor)
{
    productivity.upsertQuicklink(quicklinkOf(u"Docs"_s, u"https://docs.example/?q={{query}}"_s));
    productivity.upsertQuicklink(quicklinkOf(u"Plans"_s, u"~/plans"_s));
    productivity.upsertSnippet(snippetOf(u"Wrap"_s, u"{{arg}}: “{{clipboard}}”"_s));
    workspace.upsertNote(noteOf(u"Seeds"_s, u"beans\npeas"_s));
    struct Case {
        QString typed, said, copied;
    };
    const Case cases[] = {
        {u"link: docs a & b"_s, u"Quicklink copied"_s, u"https://docs.example/?q=a%20%26%20b"_s},
        {u"link: plans"_s, u"Quicklink path copied"_s, QDir::homePath() + "/plans"_L1},
        {u"note: seeds"_s, u"Note copied"_s, u"beans\npeas"_s},
        {u"snip: wrap Sow"_s, u"Wrap copied"_s, u"Sow: “beans\npeas”"_s},
    };
    for (const auto& [typed, said, copied] : cases) {
        launcher.takeKeyboardBack();
        performAction(LauncherAction::copy, rowFor(typed), launcher);
        EXPECT_TRUE(launcher.says(said));
        EXPECT_EQ(clipboardText(), copied.toUtf8());
        EXPECT_EQ(launcher.state == TestLauncher::State::dismissed, typed.startsWith("note"_L1));
    }
}

TEST_F(RecordRowsDesktopTests, openAFolderBelowTheHomeFolder)
{
    const Viewer viewer;
    ASSERT_TRUE(QDir::home().mkpath(u"plans/next year"_s));
    productivity.upsertQuicklink(quicklinkOf(u"Plans"_s, u"~/plans/{{query}}"_s));
    performAction(LauncherAction::primary, rowFor(u"link: plans next year"_s), launcher);
    EXPECT_TRUE(viewer.hasOpened(QDir::homePath() + "/plans/next year"_L1));
    EXPECT_TRUE(comesTrue([&] { return launcher.state == TestLauncher::State::hidden; }));
}

TEST_F(RecordRowsDesktopTests, letNoHistoryKeepASecretInASnippet)
{
    productivity.upsertSnippet(snippetOf(u"Login"_s, u"login: {{clipboard}}"_s));
    OtherWindow window;
    launcher.target = window.opened();
    const auto copied = [this] {
        launcher.model().setStatusMessage({});
        performAction(LauncherAction::copy, rowFor(u"snip: login"_s), launcher);
        EXPECT_TRUE(launcher.says(u"Login copied"_s));
        return std::pair(clipboardText(), isSecret());
    };
    {
        const ClipboardOwner program({{"UTF8_STRING", "ada"}});
        EXPECT_EQ(copied(), std::pair("login: ada"_ba, false));
    }
    {
        const ClipboardOwner passwordManager({{"x-kde-passwordManagerHint", "secret"}, {"UTF8_STRING", "hunter2"}});
        EXPECT_EQ(copied(), std::pair("login: hunter2"_ba, true));
    }
    EXPECT_EQ(copied(), std::pair("login: login: hunter2"_ba, true)) << "filled in once, and still a secret";

    UserDefaultsClipboardExclusionStore().setExcluded(launcher.target->applicationIdentifier, true);
    const ClipboardOwner program({{"UTF8_STRING", "ada"}});
    EXPECT_EQ(copied(), std::pair("login: ada"_ba, true)) << "from an excluded application";
    UserDefaultsClipboardExclusionStore().removeAll();
}

TEST_F(RecordRowsDesktopTests, fillASnippetInWithWhatTheUserCopiedLast)
{
    productivity.upsertSnippet(snippetOf(u"Thanks"_s, u"About “{{clipboard}}”: thanks."_s));
    productivity.upsertSnippet(snippetOf(u"Wrap"_s, u"[{{clipboard}}]"_s));
    productivity.upsertSnippet(snippetOf(u"Greeting"_s, u"Kind regards"_s));
    OtherWindow window;
    QLineEdit field(&window);
    launcher.target = window.opened();
    field.setFocus();
    ASSERT_TRUE(comesTrue([&] { return field.hasFocus(); }));
    using enum LauncherAction;
    struct Case {
        LauncherAction action;
        QString typed, delivered;
    };
    const auto deliver = [&](const Case& each) {
        launcher.takeKeyboardBack();
        field.clear();
        performAction(each.action, rowFor(each.typed), launcher);
        const auto isThere = [&] { return clipboardText() == each.delivered.toUtf8(); };
        EXPECT_TRUE(comesTrue(isThere)) << each.typed.toStdString() << ": " << clipboardText().toStdString();
        EXPECT_TRUE(comesTrue([&] { return each.action == copy || field.text() == each.delivered; }));
        EXPECT_TRUE(comesTrue([&] { return !launcher.model().processingResultID(); }));
    };
    {
        const ClipboardOwner program({{"UTF8_STRING", "invoice 4711"}});
        const Case cases[] = {
            {primary, u"snip: thanks"_s, u"About “invoice 4711”: thanks."_s},
            {primary, u"snip: thanks"_s, u"About “invoice 4711”: thanks."_s},
            {primary, u"12*12"_s, u"144"_s},
            {primary, u"snip: greeting"_s, u"Kind regards"_s},
            {primary, u"snip: wrap"_s, u"[invoice 4711]"_s},
            {copy, u"12*12"_s, u"144"_s}, // now the user has copied something else
            {primary, u"snip: wrap"_s, u"[144]"_s},
            {copy, u"snip: greeting"_s, u"Kind regards"_s},
            {primary, u"snip: wrap"_s, u"[Kind regards]"_s},
        };
        std::ranges::for_each(cases, deliver);
    }
    const ClipboardOwner passwordManager({{"x-kde-passwordManagerHint", "secret"}, {"UTF8_STRING", "hunter2"}});
    deliver({primary, u"snip: wrap"_s, u"[hunter2]"_s});
    deliver({primary, u"snip: thanks"_s, u"About “hunter2”: thanks."_s});
    EXPECT_TRUE(isSecret());
    deliver({primary, u"12*12"_s, u"144"_s});
    launcher.takeKeyboardBack();
    performAction(primary, rowFor(u"snip: wrap"_s), launcher);
    EXPECT_TRUE(launcher.says(u"This Snippet needs text on the clipboard."_s)) << "no secret is kept";
}

TEST_F(RecordRowsDesktopTests, wrapTheSelectionOrTakeTheKeyboardBack)
{
    productivity.upsertSnippet(snippetOf(u"Quote"_s, u"“{{selection}}”"_s));
    OtherWindow window;
    QLineEdit field(u"old mill"_s, &window);
    launcher.target = window.opened();
    field.setFocus();
    ASSERT_TRUE(comesTrue([&] { return field.hasFocus(); }));
    const UnifiedLauncherResult row = rowFor(u"snip: quote"_s);

    launcher.dismiss(); // so that taking the keyboard back can be told
    performAction(LauncherAction::primary, row, launcher);
    EXPECT_TRUE(launcher.says(u"No selected text is available in the target app."_s));
    EXPECT_EQ(launcher.state, TestLauncher::State::open);

    outputOf(u"xdotool"_s, {u"key"_s, u"End"_s, u"ctrl+shift+Left"_s});
    ASSERT_TRUE(comesTrue([&] { return field.hasSelectedText(); }));
    performAction(LauncherAction::primary, row, launcher);
    EXPECT_TRUE(comesTrue([&] { return field.text() == u"old “mill”"_s; })) << field.text().toStdString();
    EXPECT_FALSE(isSecret());

    UserDefaultsClipboardExclusionStore().setExcluded(launcher.target->applicationIdentifier, true);
    outputOf(u"xdotool"_s, {u"key"_s, u"ctrl+a"_s});
    ASSERT_TRUE(comesTrue([&] { return field.selectedText() == field.text(); }));
    performAction(LauncherAction::primary, row, launcher);
    EXPECT_TRUE(comesTrue([&] { return field.text() == u"“old “mill””"_s; })) << field.text().toStdString();
    EXPECT_TRUE(isSecret());
    UserDefaultsClipboardExclusionStore().removeAll();
}

TEST_F(RecordRowsDesktopTests, staySelectedWhenALayoutIsNotSaved)
{
    OtherWindow window;
    launcher.target = window.opened();
    const QString reason = preventWriting<WindowLayoutStore>();
    const UnifiedLauncherResult row = rowFor(u"save current window"_s);
    performAction(LauncherAction::primary, row, launcher);
    const OpenDialog form(u"Save Current Window Layout"_s);
    form.fill(u"Layout name"_s, u"Corner"_s);
    form.press(u"Save"_s);
    EXPECT_TRUE(launcher.says(u"Window layout could not be saved."_s + reason));
    EXPECT_EQ(model.selectedResultID(), row.id());
}
