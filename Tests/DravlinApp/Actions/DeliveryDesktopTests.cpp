#include "DravlinApp/Panel/LauncherOverEditor.h"

#include "Actions/CommandDispatch.h"
#include "Actions/Delivery.h"
#include "Actions/Opening.h"
#include "Documents/ProductivityStore.h"
#include "DravlinApp/Viewer.h"
#include "Look/Page.h"
#include "Look/TextWell.h"
#include "Recording/UserCopy.h"
#include "Rows/LauncherRows.h"
#include "X11/Connection.h"

#include <QApplication>
#include <QKeyEvent>
#include <QListView>
#include <QStyleHints>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

class DeliveryDesktopTests : public LauncherOverEditor {
protected:
    void pressReturn() // at once, with no answer from the background in between
    {
        QKeyEvent event(QEvent::KeyPress, Qt::Key_Return, {});
        QApplication::sendEvent(m_launcher.window().windowHandle(), &event);
    }
};

}

TEST_F(DeliveryDesktopTests, pastesOnceForADoubleClickAndLeavesTheCursorWhereItWas)
{
    copyText(u"x"_s);
    QString text = u"[Buy ]"_s;
    xdotool({u"type"_s, u"Buy "_s});
    ASSERT_TRUE(isActive(text));
    for (const int gap : {30, 200}) { // before the paste, and after it
        open();
        const auto& list = *m_launcher.window().findChild<QListView*>();
        const QPoint row = list.viewport()->mapToGlobal(list.visualRect(list.model()->index(0, 0)).center());
        const QPoint field = row - QPoint(5, 50); // a click there would bring its cursor to the beginning
        xdotool(u"search --name Buy windowsize 200 200 windowmove %1 %2"_s.arg(field.x()).arg(field.y()).split(u' '));
        xdotool(u"mousemove %1 %2 click --repeat 2 --delay %3 1"_s.arg(row.x()).arg(row.y()).arg(gap).split(u' '));
        text.insert(text.size() - 1, u'x');
        EXPECT_TRUE(isActive(text)) << gap;
        EXPECT_TRUE(isClosed());
        QTest::qWait(QGuiApplication::styleHints()->mouseDoubleClickInterval()); // else a third click would follow
    }
}

TEST_F(DeliveryDesktopTests, startsOneApplicationForTwoReturns)
{
    const Viewer viewer;
    open();
    m_model.type(u"app: viewer"_s);
    ASSERT_TRUE(comesTrue([this] { return !m_model.isLoading() && !m_model.results().isEmpty(); }));
    pressReturn();
    pressReturn(); // while it starts
    ASSERT_TRUE(isClosed());
    pressReturn(); // under way when the panel hid
    QTest::qWait(300); // a second start would have been noted by now
    EXPECT_TRUE(viewer.hasOpened({}));
}

TEST_F(DeliveryDesktopTests, staysWhereAnAnswerToAnEarlierCallComesLate)
{
    using Work = std::function<void()>;
    const std::function<void(const Work&)> requests[] = {
        [this](const Work& work) {
            openElsewhere(m_launcher, {u"row"_s, work, u"Not opened."_s});
        },
        [this](const Work& work) {
            pasteIntoPreviousWindow(m_launcher, {work, u"Not copied."_s, u"row"_s}, {{}, u"Only copied."_s});
        },
    };
    for (const auto& request : requests) {
        open();
        std::promise<void> answer;
        request([late = answer.get_future().share()] { late.wait(); });
        press(u"Escape"_s);
        ASSERT_TRUE(isClosed());
        ASSERT_TRUE(isActive(u"[]"_s));
        open();
        answer.set_value();
        ASSERT_TRUE(comesTrue([this] { return !m_model.isAtWork(); }));
        EXPECT_TRUE(m_launcher.window().isVisible());
        xdotool({u"type"_s, u"on"_s});
        EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"on"_s; }));
        press(u"Escape"_s);
        ASSERT_TRUE(isClosed());
    }
}

TEST_F(DeliveryDesktopTests, pastesOnceForTwoReturns)
{
    for (const auto& [sum, pasted] : {std::pair(u"6*7"_s, u"[42]"_s), std::pair(u"1+2"_s, u"[423]"_s)}) {
        open();
        m_model.type(sum);
        ASSERT_TRUE(comesTrue([this] { return !m_model.isLoading(); }));
        pressReturn();
        pressReturn();
        ASSERT_TRUE(isClosed());
        ASSERT_TRUE(isActive(pasted));
    }
}

TEST_F(DeliveryDesktopTests, pastesWhatWasFoundForTheWholeText)
{
    copyText(u"the newest copy, maybe a password"_s);
    open();
    xdotool({u"key"_s, u"--delay"_s, u"1"_s, u"6"_s, u"asterisk"_s, u"7"_s,
        u"Return"_s}); // Return comes before any search is done
    EXPECT_TRUE(isActive(u"[42]"_s));
    EXPECT_TRUE(isClosed());

    open();
    press(u"Return"_s);
    EXPECT_TRUE(isActive(u"[42the newest copy, maybe a password]"_s));
    EXPECT_TRUE(isClosed());
}

TEST_F(DeliveryDesktopTests, staysOpenWhenTheTextCannotGetThere)
{
    open();
    m_editor.kill();
    ASSERT_TRUE(m_editor.waitForFinished());
    xdotool({u"key"_s, u"6"_s, u"asterisk"_s, u"7"_s, u"Return"_s});
    EXPECT_TRUE(comesTrue(
        [this] { return m_model.statusMessage() == u"Calculation copied, but instant insert could not complete."_s; }));
    EXPECT_TRUE(m_launcher.window().isVisible());
    EXPECT_EQ(UserCopy::text().value_or(UserCopy::Text()).text, u"42"_s) << "what Ctrl+V gives is their copy";
}

TEST_F(DeliveryDesktopTests, goesOnInTheLauncherWhereNoWindowIsThere)
{
    m_editor.kill();
    ASSERT_TRUE(m_editor.waitForFinished());
    ASSERT_TRUE(comesTrue([] { return !ApplicationWindows::active(); }));
    open();
    xdotool({u"type"_s, u"6*7\r"_s});
    ASSERT_TRUE(comesTrue([this] { return m_model.statusMessage().has_value(); }));
    xdotool({u"type"_s, u"0"_s});
    EXPECT_TRUE(comesTrue([this] { return m_model.query() == u"6*70"_s; }));
}

TEST_F(DeliveryDesktopTests, saysWhatThisDesktopLacksForPasting)
{
    copyText(u"a copy"_s);
    open();
    X11::Connection connection;
    const QByteArray sign = "_NET_SUPPORTING_WM_CHECK";
    const quint32 manager = connection.number(connection.root(), sign).value();
    const auto setSignOfManager = [&](quint32 count) {
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, connection.root(), connection.atom(sign),
            XCB_ATOM_WINDOW, 32, count, &manager);
        connection.number(connection.root(), sign);
    };
    setSignOfManager(0);

    DiscoveredFileItem file;
    file.path = u"/a"_s;
    const UnifiedLauncherResult copy = m_model.results().first();
    const std::tuple<LauncherAction, UnifiedLauncherResult, QString> cases[] = {
        {LauncherAction::primary, copy, u"The item is copied. Instant paste"_s},
        {LauncherAction::pastePlainText, copy, u"Plain text is copied. Instant paste"_s},
        {LauncherAction::pasteFile, {FileSearchMatch{file}}, u"The file is copied. Instant paste"_s},
        {LauncherAction::primary, {CalculationResult{u"2+2"_s, u"4"_s, {}}}, u"Calculation copied. Instant insert"_s},
    };
    for (const auto& [action, row, beginning] : cases) {
        m_model.setStatusMessage({});
        performAction(action, row, m_launcher);
        EXPECT_TRUE(comesTrue([this] { return m_model.statusMessage().has_value(); }));
        EXPECT_EQ(m_model.statusMessage(),
            beginning + " needs an X server with the XTEST extension and a window manager."_L1);
    }
    setSignOfManager(1);
}

TEST_F(DeliveryDesktopTests, copiesAndReturns)
{
    copyText(u"copied before"_s);
    open();
    press(u"ctrl+Return"_s);
    EXPECT_TRUE(isClosed());
    EXPECT_TRUE(isActive(u"[]"_s));
    press(u"ctrl+v"_s);
    EXPECT_TRUE(isActive(u"[copied before]"_s));
}

TEST_F(DeliveryDesktopTests, fillsASnippetWithWhatIsSelectedInAToolWindow)
{
    Page tool({.title = u"Tool"_s, .size = {300, 200}});
    auto* const text = tool.add(new TextWell(u"Text"_s, TextWell::Kind::draft, u"old\nmill"_s));
    tool.present(text);
    ASSERT_TRUE(hasKeyboard(tool));
    text->selectAll();
    open();
    SnippetMatch quote;
    quote.snippet.name = u"Quote"_s;
    quote.snippet.content = u"“{{selection}}”"_s;
    quote.snippet.allowedBundleIdentifiers = {QGuiApplication::desktopFileName()};
    performAction(LauncherAction::primary, {quote}, m_launcher);
    EXPECT_TRUE(comesTrue([&] { return text->text() == u"“old\nmill”"_s; })) << text->text().toStdString();
}

TEST_F(DeliveryDesktopTests, fillsASnippetForTheProgramBehindAToolWindowThatIsForReading)
{
    Snippet quote;
    quote.id = quote.name = u"Quote"_s;
    quote.content = u"“{{selection}}”"_s;
    quote.allowedBundleIdentifiers = {ApplicationWindows::active().value().applicationIdentifier};
    LauncherServices all = services();
    all.productivityStore =
        std::make_shared<ProductivityStore>(ProductivityStorePaths(folder.filePath(u"productivity"_s)));
    all.productivityStore->upsertSnippet(quote);
    m_model.setServices(all);
    xdotool({u"type"_s, u"mill"_s});
    press(u"ctrl+a"_s);
    ASSERT_TRUE(isActive(u"[mill]"_s));
    m_launcher.prepareForDedicatedToolWindow();
    Page updates({.title = u"Updates"_s, .size = {300, 200}});
    updates.present();
    ASSERT_TRUE(hasKeyboard(updates));
    open();
    xdotool({u"type"_s, u"snip: quote"_s});
    press(u"Return"_s);
    EXPECT_TRUE(isActive(u"[“mill”]"_s));
}
