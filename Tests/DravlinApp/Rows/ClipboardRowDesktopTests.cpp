#include "Rows/LauncherRows.h"

#include "Database/DatabaseConnection.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/Launcher/LauncherTesting.h"

#include <QLineEdit>

using namespace Qt::StringLiterals;
using State = TestLauncher::State;

class ClipboardRowDesktopTests : public LauncherTesting {
protected:
    TestLauncher launcher{services()};
};

TEST_F(ClipboardRowDesktopTests, givesAClipboardItemBack)
{
    const StoredClipboardItem item = storage->item(copyText(u"copied before"_s)).value();
    QLineEdit field;
    field.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&field));
    // The window manager names it a moment after it has given it the keyboard.
    ASSERT_TRUE(QTest::qWaitFor([&] {
        launcher.target = ApplicationWindows::active();
        return launcher.target && launcher.target->id == field.winId();
    }));

    performAction(LauncherAction::copy, {item}, launcher);
    ASSERT_TRUE(launcher.says(u"Copied"_s));
    EXPECT_EQ(launcher.state, State::dismissed);
    EXPECT_EQ(field.text(), QString());
    EXPECT_TRUE(QTest::qWaitFor([&] { return storage->item(item.id)->useCount == 1; }));

    performAction(LauncherAction::primary, {item}, launcher);
    ASSERT_TRUE(launcher.says(u"Pasted"_s));
    EXPECT_EQ(launcher.state, State::hidden);
    EXPECT_TRUE(QTest::qWaitFor([&] { return field.text() == u"copied before"_s; }));

    launcher.takeKeyboardBack();
    launcher.target.reset();
    performAction(LauncherAction::pastePlainText, {item}, launcher);
    EXPECT_TRUE(launcher.says(u"Plain text is copied, but instant paste could not complete."_s));
    EXPECT_EQ(launcher.state, State::open);
}

// A long copy that is being saved, or another program, can keep the history for seconds.
TEST_F(ClipboardRowDesktopTests, copiesWhileTheHistoryCannotBeWritten)
{
    const StoredClipboardItem item = storage->item(copyText(u"copied before"_s)).value();
    DatabaseConnection other(storage->paths().database);
    std::optional<DatabaseTransaction> writing(std::in_place, other, DatabaseTransaction::Kind::write);
    performAction(LauncherAction::copy, {item}, launcher);
    EXPECT_TRUE(launcher.says(u"Copied"_s));
    EXPECT_EQ(storage->item(item.id)->useCount, 0) << "nobody has waited until it could be written";
    writing.reset();
    EXPECT_TRUE(QTest::qWaitFor([&] { return storage->item(item.id)->useCount == 1; }));
}

TEST_F(ClipboardRowDesktopTests, saysWhyNothingWasCopied)
{
    StoredClipboardItem vanished{};
    vanished.id = u"vanished"_s;
    const StoredClipboardItem image = storage->item(copyImage("no text")).value();
    const struct {
        LauncherAction action;
        StoredClipboardItem item;
        QString status;
    } cases[] = {
        {LauncherAction::primary, vanished, u"Paste failed."_s},
        {LauncherAction::copy, vanished, u"Copy failed."_s},
        {LauncherAction::pastePlainText, vanished, u"Plain-text paste is unavailable for this item."_s},
        {LauncherAction::pastePlainText, image, u"No recognized text is available for this image yet."_s},
    };
    for (const auto& [action, item, status] : cases) {
        performAction(action, {item}, launcher);
        performAction(LauncherAction::copy, {image}, launcher);
        EXPECT_EQ(launcher.model().processingResultID(), "clipboard:"_L1 + item.id) << "one at a time";
        EXPECT_TRUE(launcher.says(status));
        EXPECT_EQ(launcher.model().processingResultID(), std::nullopt);
        EXPECT_EQ(launcher.state, State::open);
    }

    TestLauncher withoutHistory;
    performAction(LauncherAction::copy, {image}, withoutHistory);
    EXPECT_TRUE(withoutHistory.says(u"Clipboard history is unavailable."_s));
}
