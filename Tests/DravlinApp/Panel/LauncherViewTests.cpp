#include "Panel/LauncherView.h"

#include "Base/Publisher.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "Launcher/UnifiedLauncherModel.h"
#include "Panel/LauncherScopes.h"
#include "Queries/LauncherSources.h"
#include "Rows/LauncherRows.h"

#include <QAbstractButton>
#include <QAccessible>
#include <QBuffer>
#include <QLabel>
#include <QLayout>
#include <QListView>
#include <QMenu>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class LauncherViewTests : public LauncherTesting {
protected:
    void open()
    {
        QObject::connect(&view, &LauncherView::actionRequested, [this](LauncherAction action, const auto& result) {
            asked.append({action, result.id()});
        });
        view.resize(900, 560);
        view.show();
        model.resetForPresentation();
        settle();
    }
    void settle()
    {
        ASSERT_TRUE(QTest::qWaitFor([this] { return !model.isLoading(); }));
    }
    void type(const QString& text)
    {
        view.searchField().selectAll();
        QTest::keyClicks(&view.searchField(), text);
        settle();
    }
    template <typename Widget>
    Widget* shown(const QString& text)
    {
        for (Widget* widget : view.findChildren<Widget*>()) {
            if (widget->isVisible() && widget->property("text") == text)
                return widget;
        }
        return nullptr;
    }
    bool isInSight(const QString& button)
    {
        const QWidget* const widget = shown<QAbstractButton>(button);
        return widget && view.childAt(widget->mapTo(&view, widget->rect().center())) == widget;
    }
    QListView& list() { return *view.findChild<QListView*>(); }
    QPoint row(int number) { return list().visualRect(list().model()->index(number, 0)).center(); }

    UnifiedLauncherModel model{services(), launcherSources};
    LauncherView view{model};
    QList<std::pair<LauncherAction, QString>> asked;
};

TEST_F(LauncherViewTests, saysWhyTheListIsEmpty)
{
    open();
    EXPECT_TRUE(shown<QWidget>(u"Nothing here yet"_s));
    EXPECT_TRUE(shown<QWidget>(u"Dravlin — %1"_s.arg(Publisher::tradeName)));
    type(u"zzzqqq"_s);
    EXPECT_TRUE(shown<QWidget>(u"No matches"_s));
    type(u" "_s);
    EXPECT_TRUE(shown<QWidget>(u"No matches"_s)) << "a blank is a query, too";
    model.setStatusMessage(u"Copied"_s);
    EXPECT_TRUE(shown<QWidget>(u"Copied"_s));

    model.setServices({});
    model.setScopePrefix({});
    settle();
    EXPECT_TRUE(shown<QWidget>(u"Clipboard history is unavailable."_s));
    EXPECT_FALSE(shown<QWidget>(u"Nothing here yet"_s));
}

TEST_F(LauncherViewTests, runsWhatIsSelectedOrClicked)
{
    copyText(u"older"_s, 60s);
    copyText(u"newer"_s);
    open();
    ASSERT_EQ(model.results().size(), 2);
    QTest::keyClick(&view.searchField(), Qt::Key_Return);
    QTest::mouseClick(list().viewport(), Qt::LeftButton, {}, row(1));
    const QList<std::pair<LauncherAction, QString>> expected = {
        {LauncherAction::primary, model.results()[0].id()}, {LauncherAction::primary, model.results()[1].id()}};
    EXPECT_EQ(asked, expected);
    EXPECT_EQ(model.selectedResultID(), model.results()[1].id());
    EXPECT_TRUE(view.searchField().hasFocus());
}

TEST_F(LauncherViewTests, actsFromTheMenuOfTheRowBelowThePointer)
{
    copyText(u"older"_s, 60s);
    copyText(u"newer"_s);
    open();
    QContextMenuEvent click(QContextMenuEvent::Mouse, row(1), list().viewport()->mapToGlobal(row(1)));
    QCoreApplication::sendEvent(list().viewport(), &click);
    const auto* const menu = list().findChild<QMenu*>();
    ASSERT_TRUE(menu);
    const auto choose = [&](const QString& title) {
        for (QAction* action : menu->actions()) {
            if (action->text() == title)
                action->trigger();
        }
    };
    const QString clicked = model.results()[1].id();
    choose(u"&Pin"_s);
    EXPECT_NE(model.selectedResultID(), clicked);
    choose(u"&Copy Only"_s);
    EXPECT_EQ(model.selectedResultID(), clicked);
    const QList<std::pair<LauncherAction, QString>> expected = {
        {LauncherAction::togglePinned, clicked}, {LauncherAction::copy, clicked}};
    EXPECT_EQ(asked, expected);
}

TEST_F(LauncherViewTests, leadsThroughTheMenuOfTheSelectedRowByKeys)
{
    copyText(u"note to myself"_s);
    open();
    QTest::keyClick(&view, Qt::Key_F10, Qt::ShiftModifier);
    auto* const menu = list().findChild<QMenu*>();
    ASSERT_TRUE(menu);
    EXPECT_EQ(menu->activeAction()->text(), u"&Paste"_s);
    QTest::keyClicks(menu, u"pp"_s); // there are three
    EXPECT_EQ(menu->activeAction()->text(), u"&Pin"_s);
    EXPECT_EQ(menu->activeAction()->shortcut().toString(), u"Ctrl+Shift+P"_s);
    QTest::keyClick(menu, Qt::Key_A);
    EXPECT_EQ(asked.value(0).first, LauncherAction::toggleFavorite);
}

TEST_F(LauncherViewTests, offersTheScopesAndInTheFileScopeItsPlaces)
{
    open();
    EXPECT_FALSE(shown<QAbstractButton>(u"Locations"_s));
    shown<QAbstractButton>(u"Files"_s)->click();
    EXPECT_EQ(view.searchField().text(), u"file: "_s);
    EXPECT_TRUE(QTest::qWaitFor([this] { return isInSight(u"Locations"_s); }));
    shown<QAbstractButton>(u"Recent"_s)->click();
    EXPECT_EQ(view.searchField().text(), QString());
    EXPECT_FALSE(shown<QAbstractButton>(u"Locations"_s));
}

TEST_F(LauncherViewTests, leavesWhatOthersWroteInTheirWords)
{
    open();
    model.setStatusMessage(u"Could not open the Machine.zzz."_s);
    EXPECT_TRUE(shown<QLabel>(u"Could not open the Machine.zzz."_s));
    model.setStatusMessage(u"An extension's\nlong story"_s);
    EXPECT_TRUE(shown<QLabel>(u"An extension's long story"_s)) << "the list needs the room";

    CommandRequest request;
    request.command.id = {u"extension.tea.brew"_s};
    request.command.title = u"Start the Machine"_s;
    EXPECT_EQ(launcherRow({request}, {}, currentDate()).title, request.command.title);
}

TEST_F(LauncherViewTests, showsALongStatusWholeOrThatItGoesOn)
{
    open();
    view.setFixedSize(view.size()); // as the panel does
    const QList<QLabel*> labels = view.findChildren<QLabel*>();
    model.setStatusMessage(u"word"_s);
    const auto found =
        std::ranges::find_if(labels, [](const QLabel* label) { return label->text().contains("word"_L1); });
    ASSERT_NE(found, labels.end());
    const QLabel& status = **found;
    for (int words = 1; !status.text().contains(u'…'); ++words) {
        model.setStatusMessage(u"word "_s.repeated(words));
        view.layout()->activate();
        ASSERT_GE(status.width(), status.sizeHint().width()) << status.text().toStdString();
    }
}

TEST_F(LauncherViewTests, leadsToTheScopesThatHaveNoRoom)
{
    open();
    const QPoint rightEnd(view.width() - 20, shown<QAbstractButton>(u"Recent"_s)->mapTo(&view, QPoint(0, 10)).y());
    EXPECT_FALSE(isInSight(u"Emoji"_s));
    QTest::mouseClick(view.childAt(rightEnd), Qt::LeftButton);
    EXPECT_TRUE(isInSight(u"Emoji"_s));
    QTest::mouseClick(view.childAt(20, rightEnd.y()), Qt::LeftButton);
    EXPECT_TRUE(isInSight(u"Recent"_s));
}

TEST_F(LauncherViewTests, keepsASecondClickFromWhatHasComeBelowThePointer)
{
    for (int number = 0; number < 50; ++number)
        copyText(u"copy %1"_s.arg(number));
    open();
    const QSignalSpy commands(&view, &LauncherView::commandRequested);
    const auto clickTwice = [this](const QWidget& widget, QPoint place) {
        for (int click = 0; click < 2; ++click) {
            QTest::mouseClick(view.windowHandle(), Qt::LeftButton, {}, widget.mapTo(&view, place));
            settle();
        }
    };
    clickTwice(view, {view.width() - 20, shown<QAbstractButton>(u"Recent"_s)->mapTo(&view, QPoint(0, 10)).y()});
    EXPECT_TRUE(isInSight(u"Emoji"_s));
    EXPECT_TRUE(commands.isEmpty());

    const int loadMore = int(model.results().size());
    list().scrollToBottom();
    clickTwice(*list().viewport(), row(loadMore));
    EXPECT_GT(model.results().size(), loadMore);
    EXPECT_TRUE(asked.isEmpty());
}

TEST_F(LauncherViewTests, showsTheNextPageAboveOldFavourites)
{
    for (int age = 0; age < 50; ++age)
        copyText(u"copy %1"_s.arg(age), std::chrono::minutes(age));
    for (int number = 0; number < 20; ++number)
        storage->setFavorite(copyText(u"favourite %1"_s.arg(number), 72h), true);
    open();
    list().scrollToBottom();
    QTest::mouseClick(list().viewport(), Qt::LeftButton, {}, row(int(model.results().size())));
    settle();
    EXPECT_TRUE(list().viewport()->rect().contains(row(24)));
}

TEST_F(LauncherViewTests, bringsBackWhatWasTypedBeforeAScopeWasChosen)
{
    open();
    type(u"draft"_s);
    shown<QAbstractButton>(u"Files"_s)->click();
    EXPECT_EQ(view.searchField().text(), u"file: "_s);
    for (const auto key : {QKeySequence::Undo, QKeySequence::Undo, QKeySequence::Redo})
        QTest::keySequence(&view.searchField(), key);
    QTest::keyClicks(&view.searchField(), u"s"_s);
    EXPECT_EQ(view.searchField().text(), u"drafts"_s);
    EXPECT_EQ(model.query(), u"drafts"_s);
}

TEST_F(LauncherViewTests, letsTheKeyboardReachTheScopesAndComeBack)
{
    open();
    view.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&view));
    QTest::keyClick(&view.searchField(), Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(isInSight(u"Emoji"_s));
    QTest::keyClick(view.focusWidget(), Qt::Key_Backtab, Qt::ShiftModifier);
    QTest::keyClick(view.focusWidget(), Qt::Key_Return);
    const QString lastScope = std::rbegin(launcherScopes)->prefix.toString();
    EXPECT_EQ(view.searchField().text(), lastScope);
    QTest::keyClick(view.focusWidget(), Qt::Key_Tab);
    QTest::keyClick(view.focusWidget(), 'a');
    EXPECT_EQ(view.searchField().text(), lastScope + u'a');
}

TEST_F(LauncherViewTests, keepsTheWidthOfItsRowsWhenTheListGrows)
{
    copyText(u"alone"_s);
    open();
    const int width = list().viewport()->width();
    type(u"cmd: "_s);
    list().doItemsLayout();
    QCoreApplication::processEvents();
    EXPECT_EQ(list().viewport()->width(), width);
}

TEST_F(LauncherViewTests, scrollsToTheSelectedRowAndTellsScreenReadersWhatItIs)
{
    for (int number = 0; number < 40; ++number)
        copyText(u"item %1"_s.arg(number), std::chrono::minutes(number + 1));
    open();
    model.moveSelection(10);
    EXPECT_TRUE(QTest::qWaitFor([&] { return list().verticalScrollBar()->value() > 0; })); // and scrolls on
    model.moveSelection(2);
    const QModelIndex selected = list().model()->index(12, 0);
    EXPECT_TRUE(QTest::qWaitFor(
        [&] { return std::abs(list().visualRect(selected).center().y() - list().viewport()->height() / 2) < 3; }));
    EXPECT_EQ(selected.data(Qt::AccessibleTextRole), u"item 12, 13 minutes ago, Clipboard"_s);
    EXPECT_EQ(selected.data(Qt::AccessibleDescriptionRole), u"Pastes this clipboard item into the previous app"_s);

    const QModelIndex last = list().model()->index(list().model()->rowCount() - 1, 0);
    EXPECT_EQ(last.data(), u"Load More"_s);
    Q_EMIT list().clicked(last);
    settle();
    EXPECT_EQ(model.results().size(), 40);
}

// Screen readers ask a moment later what a row holds, and where they are. By then, other rows may have come.
TEST_F(LauncherViewTests, keepsTheSelectedRowForScreenReadersWhileTheListChanges)
{
    copyText(u"newer"_s);
    const QString older = copyText(u"older"_s, 60s);
    open();
    const QAccessibleInterface* const row = QAccessible::queryAccessibleInterface(&list())->child(0);
    EXPECT_TRUE(row->state().focused);
    EXPECT_FALSE(row->state().selectable) << "they would call it \"not selected\"";
    storage->deleteItem(older);
    model.refresh();
    settle();
    ASSERT_EQ(model.results().size(), 1);
    EXPECT_TRUE(row->isValid());
}

// Whose view may be narrower than a row.
TEST_F(LauncherViewTests, leadsAMagnifierToTheTextsOfARowThatIsClickedAnywhere)
{
    copyText(u"newer"_s);
    open();
    const QRect place = QAccessible::queryAccessibleInterface(&list())->child(0)->rect();
    const QPoint end(list().viewport()->width() - 10, row(0).y());
    EXPECT_LT(place.width(), list().width() * 0.6);
    EXPECT_TRUE(place.contains(list().viewport()->mapToGlobal(QPoint(60, end.y()))));
    QTest::mouseClick(list().viewport(), Qt::LeftButton, {}, end);
    EXPECT_EQ(asked.size(), 1);
}

TEST_F(LauncherViewTests, tellsScreenReadersWhereTheUserIsWhenRowsAboveChangePlaces)
{
    for (const auto& [text, age] : {std::pair{u"first"_s, 1s}, {u"second"_s, 2s}, {u"third"_s, 3s}})
        copyText(text, age);
    open();
    model.moveSelection(2);
    copyText(u"second"_s);
    model.askAgain(clipboardQuery);
    EXPECT_TRUE(QTest::qWaitFor([&] { return list().model()->index(0, 0).data() == u"second"_s; }));
    EXPECT_EQ(list().currentIndex().data(), u"third"_s);
}

TEST_F(LauncherViewTests, showsPicturesWhereverOneScrolls)
{
    for (int number = 0; number < 20; ++number) {
        QImage image(50, 50 + number, QImage::Format_RGB32); // each another, or they would count as one copy
        image.fill(Qt::red);
        QBuffer file;
        image.save(&file, "PNG");
        copyImage(file.data(), std::chrono::minutes(number));
    }
    open();
    for (const int number : {0, 19, 9}) {
        model.select(model.results().at(number).id());
        EXPECT_TRUE(QTest::qWaitFor([&] {
            const QPoint picture(list().visualRect(list().model()->index(number, 0)).left() + 29, row(number).y());
            return list().viewport()->rect().contains(picture)
                && list().viewport()->grab().toImage().pixelColor(picture) == QColor(Qt::red);
        })) << number;
    }
}

TEST_F(LauncherViewTests, beginsAnotherTextAtItsSelectedRow)
{
    for (int number = 0; number < 20; ++number)
        copyText(u"item %1"_s.arg(number), std::chrono::minutes(number));
    open();
    EXPECT_EQ(view.rowsOnPage(), list().viewport()->height() / list().visualRect(list().model()->index(0, 0)).height());
    list().verticalScrollBar()->setValue(list().verticalScrollBar()->maximum()); // as the wheel does
    ASSERT_FALSE(list().viewport()->rect().contains(row(0)));
    type(u"item"_s);
    EXPECT_EQ(model.selectedResultID(), model.results().first().id());
    EXPECT_TRUE(QTest::qWaitFor([this] { return list().viewport()->rect().contains(row(0)); }));
}

// Else Return would act on a row that can't be seen.
TEST_F(LauncherViewTests, followsASelectedRowThatMovesOutOfSight)
{
    for (int age = 0; age < 20; ++age)
        copyText(u"newer %1"_s.arg(age), std::chrono::seconds(age));
    const QString oldest = copyText(u"oldest"_s, 2h);
    storage->setPinned(oldest, true);
    open();
    model.select(model.results().first().id());
    storage->setPinned(oldest, false);
    model.refresh();
    settle();
    ASSERT_EQ(model.selectedResultID(), model.results().at(20).id());
    EXPECT_TRUE(QTest::qWaitFor([this] { return list().viewport()->rect().contains(row(20)); }));
}
