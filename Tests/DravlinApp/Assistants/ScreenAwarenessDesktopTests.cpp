#include "DravlinApp/Assistants/AssistantTesting.h"
#include "DravlinApp/OtherWindow.h"
#include "Recording/UserDefaultsClipboardExclusionStore.h"
#include "Support/Programs.h"
#include "X11/Connection.h"

#include <QLabel>

using namespace Qt::StringLiterals;

namespace {

// Nothing tells that it is ours.
class WindowOfAnotherProgram : public QLabel {
public:
    WindowOfAnotherProgram(const QByteArray& application, const QString& text, const QSize& size = {500, 200})
        : QLabel(text)
    {
        setWindowTitle(u" Rules "_s);
        setAlignment(Qt::AlignCenter);
        resize(size); // later, a picture might show it before it has drawn itself anew
        show();
        X11::Connection connection;
        const auto window = quint32(winId());
        xcb_delete_property(connection, window, connection.atom("_NET_WM_PID"));
        const QByteArray names = application + '\0' + application + '\0';
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8,
            quint32(names.size()), names.constData());
        connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection));
        EXPECT_TRUE(comesTrue([&] {
            return std::ranges::any_of(ApplicationWindows::all(), [&](const ApplicationWindow& known) {
                return known.id == window && ApplicationWindows::isOpen(known) && ApplicationWindows::isOnScreen(known);
            });
        }));
    }
};

class ScreenAwarenessDesktopTests : public AssistantTesting {
protected:
    void open(const QString& application, const std::optional<QString>& question = std::nullopt)
    {
        open(ApplicationWindow{1, 1, application, application}, question);
    }
    void open(const ApplicationWindow& target, const std::optional<QString>& question = std::nullopt)
    {
        launcher.target = target;
        run(u"ai.screen-context"_s, question);
    }
    static OpenPage window() { return OpenPage(u"Screen Context"_s); }
    static QPushButton& button(const QString& title) { return window().button(title); }
    static void capture() { button(u"Capture Screen Context"_s).click(); }
    static void analyze() { button(u"Analyze with AI"_s).click(); }
    static QString text() { return window().control<TextWell>(u"Recognized text"_s).text(); }
    static QString response() { return window().control<TextWell>(u"AI response"_s).text(); }
    static QLineEdit& question() { return window().control<QLineEdit>(u"Question"_s); }

    // Xfce's window manager begins to list windows when there are two, as there always are on a whole desktop.
    OtherWindow desktop;
    const ApplicationWindow first = desktop.opened();
    const WindowOfAnotherProgram harbour{"Harbour", u"The last ferry leaves at nine"_s};
};

}

TEST_F(ScreenAwarenessDesktopTests, asksAboutACoveredWindowOnceTheUserHasSeenItsText)
{
    addLocal(server);
    QLabel secret(u"SECRET "_s.repeated(500));
    secret.setWordWrap(true);
    secret.showMaximized();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&secret));
    open(u"Harbour"_s, u" When? "_s);
    EXPECT_TRUE(launcher.says(u"Screen Context opened — nothing captured yet"_s));
    EXPECT_EQ(question().text(), u" When? "_s);
    EXPECT_FALSE(button(u"Analyze with AI"_s).isEnabled() || button(u"Copy OCR Text"_s).isEnabled());

    capture();
    EXPECT_FALSE(button(u"Capture Screen Context"_s).isEnabled());
    ASSERT_TRUE(window().says(u"Review the extracted text. It is sent only if you choose Analyze with AI."_s));
    EXPECT_EQ(text(), u"The last ferry leaves at nine"_s);
    window().control<QLabel>(u"Harbour — Rules"_s);
    EXPECT_TRUE(server.requests().isEmpty());

    analyze();
    ASSERT_TRUE(window().says(u"Screen analysis ready"_s));
    EXPECT_EQ(response(), u"Answer 1"_s);
    const QString prompt = ModelServer::messagesOf(server.requests().at(0)).join(u'\n');
    EXPECT_TRUE(prompt.contains("Application: Harbour\nWindow: Rules\nUser request: When?\n"_L1)
        && prompt.contains("\nThe last ferry leaves at nine\n"_L1))
        << prompt.toStdString();

    button(u"Copy OCR Text"_s).click();
    ASSERT_TRUE(window().says(u"OCR text copied"_s));
    EXPECT_EQ(outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-o"_s}), "The last ferry leaves at nine");

    question().setText(u"x"_s.repeated(16'385));
    analyze();
    EXPECT_TRUE(window().says(u"The question is too large for one screen-context request."_s));
    EXPECT_EQ(server.requests().size(), 1);

    launcher.model().setStatusMessage({});
    run(u"ai.screen-context.hot-key"_s);
    EXPECT_EQ(launcher.model().statusMessage(), std::nullopt);
    EXPECT_EQ(text(), u"The last ferry leaves at nine"_s);
    EXPECT_TRUE(button(u"Analyze with AI"_s).isDefault());
    EXPECT_TRUE(window().says(u"The question is too large for one screen-context request."_s));
    open(u"Garden"_s);
    EXPECT_TRUE(button(u"Capture Screen Context"_s).isDefault()) << "a question about the garden";
    EXPECT_TRUE(window().says(u"Review the extracted text. It is sent only if you choose Analyze with AI."_s));
}

TEST_F(ScreenAwarenessDesktopTests, readsTheUsersWindowThoughItsApplicationHasALargerOne)
{
    const auto textFor = [this](const ApplicationWindow& target) {
        open(target);
        capture();
        EXPECT_TRUE(window().says(u"Review the extracted text. It is sent only if you choose Analyze with AI."_s));
        return text();
    };
    const auto windowOf = [](const QWidget& widget) {
        return ApplicationWindow{.id = quint32(widget.winId()), .applicationIdentifier = u"Harbour"_s};
    };
    const WindowOfAnotherProgram tools("Harbour", u"Ink"_s, {50, 300});
    EXPECT_EQ(textFor(windowOf(tools)), u"The last ferry leaves at nine"_s) << "such a narrow one shows no text";

    WindowOfAnotherProgram draft("Harbour", u"Dear captain"_s, {300, 100});
    const ApplicationWindow target = windowOf(draft);
    EXPECT_EQ(textFor(target), u"Dear captain"_s);
    draft.close();
    ASSERT_TRUE(comesTrue([&] { return !ApplicationWindows::isOpen(target); }));
    EXPECT_EQ(textFor(target), u"The last ferry leaves at nine"_s);
}

TEST_F(ScreenAwarenessDesktopTests, forgetsACaptureThatItsClosingCallsOff)
{
    const WindowOfAnotherProgram garden("Garden", u"Water the beans"_s);
    open(u"Harbour"_s, u"When?"_s);
    capture();
    window().page().close();
    open(u"Garden"_s);
    EXPECT_EQ(text(), QString());
    EXPECT_EQ(question().selectedText(), u"When?"_s) << "the next question would be appended to it";
    capture();
    ASSERT_TRUE(window().says(u"Review the extracted text. It is sent only if you choose Analyze with AI."_s));
    EXPECT_EQ(text(), u"Water the beans"_s);
}

TEST_F(ScreenAwarenessDesktopTests, letsNoHistoryKeepTheTextOfAnExcludedApplication)
{
    const auto copied = [](const QString& format) {
        return outputOf(u"xclip"_s, {u"-o"_s, u"-selection"_s, u"clipboard"_s, u"-target"_s, format});
    };
    const auto isCopied = [&](const QByteArray& text, bool isSecret) {
        return comesTrue([&] { return copied(u"UTF8_STRING"_s) == text; })
            && (copied(u"x-kde-passwordManagerHint"_s) == "secret") == isSecret;
    };
    for (const bool isExcluded : {true, false}) {
        UserDefaultsClipboardExclusionStore::shared()->setExcluded(u"Harbour"_s, isExcluded);
        open(u"Harbour"_s);
        capture();
        ASSERT_TRUE(window().says(u"Review the extracted text. It is sent only if you choose Analyze with AI."_s));
        button(u"Copy OCR Text"_s).click();
        EXPECT_TRUE(isCopied("The last ferry leaves at nine", isExcluded));
        auto& well = window().control<TextWell>(u"Recognized text"_s);
        ASSERT_TRUE(well.find(u"ferry"_s));
        well.copy();
        EXPECT_TRUE(isCopied("ferry", isExcluded));
    }
}

TEST_F(ScreenAwarenessDesktopTests, saysWhatKeepsItFromReading)
{
    const WindowOfAnotherProgram blank("Blank", {});
    open(u"Harbour"_s);
    capture();
    ASSERT_TRUE(window().says(u"Review the extracted text. It is sent only if you choose Analyze with AI."_s));
    const auto fails = [&](const auto& target, const QString& sentence) {
        open(target);
        capture();
        EXPECT_TRUE(window().says(sentence));
        EXPECT_FALSE(button(u"Analyze with AI"_s).isEnabled() || button(u"Copy OCR Text"_s).isEnabled());
    };
    fails(u"Elsewhere"_s, u"The previously active app has no capturable window."_s);
    fails(ApplicationWindow{.isNative = true}, u"The previously active app has no capturable window."_s);
    fails(u"Blank"_s, u"No readable text was found."_s);
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", "/nowhere");
    fails(u"Harbour"_s, u"Screen context capture failed safely. No screen image was retained or sent."_s);
    qputenv("PATH", path);
}

TEST_F(ScreenAwarenessDesktopTests, readsWithoutAI)
{
    TestLauncher withoutAI;
    withoutAI.target = ApplicationWindow{1, 1, u"Harbour"_s, {}};
    performCommand(withoutAI, CommandID{u"ai.screen-context"_s});
    capture();
    ASSERT_TRUE(
        window().says(u"Screen text extracted locally. AI analysis is unavailable until a provider is configured."_s));
    EXPECT_TRUE(button(u"Copy OCR Text"_s).isEnabled());
    EXPECT_FALSE(button(u"Analyze with AI"_s).isEnabled());
}
