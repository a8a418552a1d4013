#include "Rows/LauncherRows.h"

#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/Dialogs.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "Rows/RowKinds.h"
#include "Workspace/WorkspacePreferences.h"

using namespace Qt::StringLiterals;

class ClipboardRowTests : public LauncherTesting {
protected:
    UnifiedLauncherResult stored(const QString& text) { return {storage->item(copyText(text)).value()}; }
    bool isStored(const UnifiedLauncherResult& row)
    {
        return storage->item(row.as<StoredClipboardItem>()->id).has_value();
    }

    TestLauncher launcher{services()};
};

TEST_F(ClipboardRowTests, marksItemsAndSaysSo)
{
    using enum LauncherAction;
    const struct {
        LauncherAction action;
        QString status;
        LauncherMarks marks;
    } steps[] = {
        {togglePinned, u"Pinned"_s, {.isPinned = true}},
        {togglePinned, u"Unpinned"_s, {}},
        {toggleFavorite, u"Added to favorites"_s, {.isFavorite = true}},
        {toggleFavorite, u"Removed from favorites"_s, {}},
    };
    UnifiedLauncherResult shown = stored(u"text"_s);
    for (const auto& [action, status, marks] : steps) {
        performAction(action, shown, launcher);
        ASSERT_TRUE(launcher.says(status));
        shown = launcher.model().results().first();
        EXPECT_EQ(launcherMarks(shown, launcher.services()), marks);
    }

    storage->deleteItem(shown.as<StoredClipboardItem>()->id);
    performAction(togglePinned, shown, launcher);
    EXPECT_TRUE(launcher.says(u"Pin action failed."_s));
    EXPECT_TRUE(launcher.model().results().isEmpty());
    performAction(toggleFavorite, shown, launcher);
    EXPECT_TRUE(launcher.says(u"Favorite action failed."_s));
}

TEST_F(ClipboardRowTests, deletesOnlyWhatTheUserConfirmed)
{
    const UnifiedLauncherResult kept = stored(u"kept"_s);
    const UnifiedLauncherResult deleted = stored(u"deleted"_s);

    performAction(LauncherAction::remove, kept, launcher);
    OpenDialog(u"Delete clipboard item?"_s).press(u"Cancel"_s);
    performAction(LauncherAction::remove, deleted, launcher);
    EXPECT_TRUE(isStored(deleted));
    const OpenDialog question(u"Delete clipboard item?"_s);
    EXPECT_TRUE(question.text().startsWith(u"“deleted”"_s));
    question.press(u"Delete"_s);
    EXPECT_TRUE(launcher.says(u"Deleted"_s));
    EXPECT_FALSE(isStored(deleted));
    EXPECT_TRUE(isStored(kept));

    launcher.model().setWorkspacePreferences({.confirmDestructiveActions = false});
    performAction(LauncherAction::remove, kept, launcher);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !isStored(kept); }));
}

// By a key as well as by the menu of another row, the selection never ends at what stands on top.
TEST_F(ClipboardRowTests, selectsTheNeighbourOfADeletedRow)
{
    UnifiedLauncherModel& model = launcher.model();
    model.setWorkspacePreferences({.confirmDestructiveActions = false});
    for (int age = 0; age < 6; ++age)
        copyText(QString::number(age), std::chrono::minutes(age));
    model.refresh();
    const auto texts = [&] {
        QString listed;
        for (const UnifiedLauncherResult& result : model.results())
            listed += *result.as<StoredClipboardItem>()->normalizedText;
        return listed;
    };
    ASSERT_TRUE(QTest::qWaitFor([&] { return texts() == u"012345"_s; }));
    model.select(model.results()[3].id());

    const std::tuple<qsizetype, QString, QString> steps[] = {
        {3, u"01245"_s, u"4"_s}, {3, u"0125"_s, u"5"_s}, {1, u"025"_s, u"5"_s}, // not the selected one
        {2, u"02"_s, u"2"_s}, // the last one
    };
    for (const auto& [row, left, selected] : steps) {
        performAction(LauncherAction::remove, UnifiedLauncherResult(model.results()[row]), launcher);
        ASSERT_TRUE(QTest::qWaitFor([&] { return texts() == left; }));
        EXPECT_EQ(model.selectedResult()->as<StoredClipboardItem>()->normalizedText, selected);
    }
}

TEST_F(ClipboardRowTests, titlesAFileWithoutEscapes)
{
    const auto file = [](const QString& address) { return ClipboardFileURLContent{*Address::parse(address)}; };
    const std::pair<ClipboardCapturedContent, QString> cases[] = {
        {file(u"file:///tmp/Report%20%C3%9Cbersicht%2520.pdf"_s), u"file:///tmp/Report Übersicht%20.pdf"_s},
        {file(u"file:///tmp/%FF"_s), u"file:///tmp/%FF"_s}, // a name that is no text
        {ClipboardURLContent{*Address::parse(u"https://example.org/a%2Fb"_s)}, u"https://example.org/a%2Fb"_s},
    };
    for (const auto& [content, title] : cases)
        EXPECT_EQ(RowKinds::row(storage->item(copy(content)).value(), {}, now).title, title);
}

TEST_F(ClipboardRowTests, datesNoCopyInTheFuture)
{
    const auto subtitle = [this](std::chrono::seconds ago) {
        return RowKinds::row(storage->item(copyText(QString::number(ago.count()), ago)).value(), {}, now).subtitle;
    };
    EXPECT_EQ(subtitle(std::chrono::hours(-24)), subtitle({})); // the clock was turned back
}
