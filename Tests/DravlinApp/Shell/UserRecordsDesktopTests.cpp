#include "DravlinApp/Shell/RunningDravlin.h"

#include "Base/Files.h"
#include "Documents/ProductivityStore.h"
#include "DravlinApp/Viewer.h"

#include <QScopeGuard>
#include <QTemporaryDir>

#include <list>

using namespace Qt::StringLiterals;

namespace {

// The user's records from their forms to their use, by keys alone.
class UserRecordsDesktopTests : public RunningDravlin {
protected:
    UserRecordsDesktopTests() { moveToFreshHome(); }
    ~UserRecordsDesktopTests() override { qputenv("HOME", m_firstHome); }

    void moveToFreshHome()
    {
        qputenv("HOME", QFile::encodeName(m_homes.emplace_back().path()));
        FirstRunExperienceStore().markCompleted();
    }

    void confirmAndLeave()
    {
        press(u"ctrl+Return"_s);
        ASSERT_TRUE(comesTrue([&] { return activeWindow() == m_panel; }));
        press(u"Escape"_s);
        ASSERT_TRUE(givesWay());
    }

    // A tab in the text moves on to the next field.
    void create(const QString& command, const QString& text)
    {
        openDialogOf("cmd: "_L1 + command);
        type(text);
        confirmAndLeave();
    }

    const QByteArray m_firstHome = qgetenv("HOME");
    std::list<QTemporaryDir> m_homes;
};

}

TEST_F(UserRecordsDesktopTests, keepANoteOverARestart)
{
    start();
    openDialogOf(u"cmd: new note"_s);
    type(u"\t\tbeans, then weeds"_s);
    // In the launcher these would choose a scope and ask to delete a row. Here the last one deletes a word.
    for (const QString& chord : {u"ctrl+1"_s, u"ctrl+Left"_s, u"ctrl+Delete"_s})
        press(chord);
    type(u"peas"_s);
    pressToLeaveWindow(u"ctrl+Return"_s); // refused: it has no title
    pressToLeaveWindow(u"Return"_s);
    xdotool({u"key"_s, u"shift+Tab"_s, u"shift+Tab"_s});
    type(u"Seeds"_s);
    confirmAndLeave();

    quit();
    start();
    openDialogOf(u"note: seeds"_s);
    type(u" again"_s);
    xdotool({u"key"_s, u"Tab"_s, u"Tab"_s, u"ctrl+End"_s});
    type(u" in May"_s);
    confirmAndLeave();

    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    type(u"note: seeds again"_s);
    press(u"ctrl+Return"_s);
    ASSERT_TRUE(givesWay());
    press(u"ctrl+v"_s);
    EXPECT_TRUE(fieldHolds(u"beans, then peas in May"_s));
}

TEST_F(UserRecordsDesktopTests, keepAHalfWrittenNoteWhateverEndsItsForm)
{
    const auto isOnDisk = [](const QByteArray& text) {
        const QDir drafts(UserFolders::applicationSupport() + "/Drafts"_L1);
        return comesTrue([&] {
            const QStringList names = drafts.entryList(QDir::Files);
            return names.size() == 1 && Files::read(drafts.filePath(names[0]), 4096).contains(text);
        });
    };
    const auto bringBack = [this] {
        openDialogOf(u"cmd: new note"_s);
        xdotool({u"key"_s, u"shift+Tab"_s, u"space"_s});
    };
    start();
    openDialogOf(u"cmd: new note"_s);
    type(u"Seeds\t\tpeas"_s);
    pressToLeaveWindow(u"Escape"_s);
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());
    bringBack();
    xdotool({u"key"_s, u"Tab"_s, u"Tab"_s, u"ctrl+End"_s});
    type(u", beans"_s);
    ASSERT_TRUE(isOnDisk("peas, beans"));
    m_dravlin.kill(); // as when the session ends without a word
    m_dravlin.waitForFinished();

    start();
    bringBack();
    quit();
    start();
    bringBack();
    confirmAndLeave();
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    type(u"note: seeds"_s);
    press(u"ctrl+Return"_s);
    ASSERT_TRUE(givesWay());
    press(u"ctrl+v"_s);
    EXPECT_TRUE(fieldHolds(u"peas, beans"_s));
}

TEST_F(UserRecordsDesktopTests, pasteASnippetIntoAnotherProgram)
{
    start();
    create(u"add snippet"_s, u"Greeting\thi\t\t\t\t\tDear {{arg}},"_s);
    run(u"snip: hi Ann Lee"_s);
    EXPECT_TRUE(fieldHolds(u"Dear Ann Lee,"_s));
}

TEST_F(UserRecordsDesktopTests, pasteWhereTheKeyboardFollowsThePointer)
{
    start();
    if (qEnvironmentVariable("XDG_CURRENT_DESKTOP") != u"XFCE"_s)
        GTEST_SKIP() << "Other window managers still give the keyboard to whom they are asked for";
    const auto setClickToFocus = [](const QString& value) {
        outputOf(u"xfconf-query"_s,
            {u"-c"_s, u"xfwm4"_s, u"-p"_s, u"/general/click_to_focus"_s, u"-n"_s, u"-t"_s, u"bool"_s, u"-s"_s, value});
    };
    setClickToFocus(u"false"_s);
    const auto clickAgain = qScopeGuard([&] { setClickToFocus(u"true"_s); });
    xdotool({u"mousemove"_s, u"--window"_s, QString::number(m_field.winId()), u"5"_s, u"5"_s});
    run(u"6*7"_s);
    EXPECT_TRUE(fieldHolds(u"42"_s));
}

TEST_F(UserRecordsDesktopTests, areFoundOnceASyncHasBroughtThem)
{
    start();
    Snippet greeting;
    greeting.id = greeting.name = u"Greeting"_s;
    greeting.content = u"Dear all,"_s;
    ProductivityStore(ProductivityStorePaths::applicationSupport()).upsertSnippet(greeting);
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    type(u"greeting"_s);
    EXPECT_TRUE(comesTrue([&] {
        press(u"Return"_s);
        return m_field.text() == "Dear all,"_L1;
    }));
}

TEST_F(UserRecordsDesktopTests, openAQuicklinkWithAnArgument)
{
    const Viewer browser;
    start();
    create(u"add quicklink"_s, u"Docs\thttps://docs.example/?q={{query}}"_s);
    run(u"link: docs some words"_s);
    EXPECT_TRUE(browser.hasOpened(u"https://docs.example/?q=some%20words"_s));
}

TEST_F(UserRecordsDesktopTests, carryEverythingToAFreshHome)
{
    const QString archive = QDir::home().filePath(u"Dravlin-User-Data.dravlin-data.json"_s);
    start();
    create(u"add snippet"_s, u"Greeting\t\t\t\t\t\tDear all,"_s);
    openDialogOf(u"settings: export"_s);
    press(u"Return"_s);
    ASSERT_TRUE(comesTrue([&] { return QFile::exists(archive); }));

    quit();
    moveToFreshHome();
    start();
    openDialogOf(u"settings: import"_s);
    type(archive);
    pressToLeaveWindow(u"Return"_s);
    xdotool({u"key"_s, u"Tab"_s, u"Return"_s}); // Return alone cancels
    ASSERT_TRUE(comesTrue([&] { return activeWindow() == m_panel; }));

    quit(); // which waits for the import
    start();
    run(u"greeting"_s);
    EXPECT_TRUE(fieldHolds(u"Dear all,"_s));
}
