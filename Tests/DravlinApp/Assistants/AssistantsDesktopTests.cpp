#include "DravlinApp/Assistants/AssistantTesting.h"
#include "Look/Windows.h"
#include "Panel/LauncherPanelController.h"
#include "Support/LockedKeyring.h"
#include "Support/SessionServices.h"

#include <QStyleHints>

using namespace Qt::StringLiterals;

namespace {

QByteArray xdotool(const QStringList& arguments) { return outputOf(u"xdotool"_s, arguments).trimmed(); }
void press(const QString& keys) { xdotool(QStringList{u"key"_s} + keys.split(u' ')); }
void type(const QString& text) { xdotool({u"type"_s, text}); }
QByteArray clipboard() { return outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-o"_s}); }

bool hasKeyboard(const QWidget& window)
{
    return comesTrue([&] {
        return window.isActiveWindow() && xdotool({u"getwindowfocus"_s}) == QByteArray::number(window.winId());
    });
}
bool hasKeyboard(const QString& dialog) { return hasKeyboard(OpenDialog(dialog).window()); }
bool answers()
{
    return comesTrue([] { return !OpenDialog(u"AI Response"_s).value(u"Response"_s).isEmpty(); });
}

// Dravlin as the user starts it, with a question on its way.
class AskingDravlin {
public:
    AskingDravlin()
    {
        const QString program = qEnvironmentVariable("DRAVLIN_PROGRAMS") + "/Dravlin"_L1;
        m_process.start(program, {u"--at-login"_s}); // without the welcome, which would take the keyboard
        EXPECT_TRUE(windowComes(u"Dravlin"_s));
        outputOf(program, {}); // a second start shows the launcher
        EXPECT_TRUE(comesTrue([] { return xdotool({u"getwindowfocus"_s, u"getwindowname"_s}) == "Dravlin"; }));
        type(u"ask: Why?"_s);
        press(u"Return"_s);
    }
    ~AskingDravlin()
    {
        m_process.terminate();
        EXPECT_TRUE(m_process.waitForFinished(10'000));
        EXPECT_EQ(m_process.exitStatus(), QProcess::NormalExit);
        EXPECT_EQ(m_process.exitCode(), 0);
    }

private:
    QProcess m_process;
};

using AssistantsDesktopTests = AssistantTesting;

}

TEST_F(AssistantsDesktopTests, goesFromTheProviderFormToAnAnswerInTheChat)
{
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(0); // each question is read before its Return
    const auto hurryNoMore = qScopeGuard([] { QGuiApplication::styleHints()->setMouseDoubleClickInterval(-1); });
    const TestServer remote(ModelServer::saying(u"Spinach."_s), {u"ai.example"_s});
    LauncherPanelController panel(launcher.services());
    const auto runByName = [&](const QString& name) {
        panel.show();
        ASSERT_TRUE(hasKeyboard(panel.window()));
        type(u'>' + name);
        press(u"Return"_s);
    };

    runByName(u"AI Providers"_s);
    ASSERT_TRUE(hasKeyboard(u"Add AI Provider"_s));
    const OpenDialog chooser(u"Add AI Provider"_s);
    press(u"Return"_s);
    ASSERT_TRUE(comesTrue([&] { return !chooser.isOpen(); }));
    ASSERT_TRUE(hasKeyboard(u"Add AI Provider"_s));
    type(u"Far\thttps://ai.example/v1\tlarge\tsecret-123\t \t\t "_s);
    press(u"Return"_s);
    ASSERT_TRUE(comesTrue([&] { return panel.model().statusMessage() == u"AI provider saved"_s; }));
    EXPECT_FALSE(Files::read(paths.documentURL(), 4096).contains("secret-123"));

    // Saved again with the empty field, it keeps its key.
    runByName(u"AI Providers"_s);
    OpenDialog(u"AI Providers"_s).press(u"Configure"_s);
    const OpenDialog form(u"Configure AI Provider"_s);
    EXPECT_EQ(form.value(u"Credential"_s), QString());
    form.press(u"Save"_s);
    OpenDialog(u"AI Providers"_s).press(u"Done"_s);

    runByName(u"AI Chat"_s);
    ASSERT_TRUE(windowComes(u"AI Chat"_s));
    const OpenPage chat(u"AI Chat"_s);
    ASSERT_TRUE(hasKeyboard(chat.page()));
    type(u"What can I sow?"_s);
    press(u"Return"_s);
    ASSERT_TRUE(chat.says(u"Response received"_s));
    auto& transcript = *chat.page().findChild<TextWell*>();
    EXPECT_EQ(transcript.text(), u"You\nWhat can I sow?\n\nAI\nSpinach."_s);
    transcript.setFocus(); // as a click does
    press(u"W"_s);
    EXPECT_TRUE(comesTrue([&] { return chat.search().text() == u"W"_s; })) << "the next question begins there";
    transcript.setFocus();
    press(u"ctrl+a ctrl+c"_s);
    xdotool({u"type"_s, u"--delay"_s, u"0"_s, u"hat now?"_s}); // at once
    EXPECT_TRUE(comesTrue([&] { return chat.search().text() == u"What now?"_s; })) << "and so does one about a copy";
    EXPECT_EQ(clipboard(), transcript.text().toUtf8());
    ASSERT_EQ(remote.requests().size(), 1);
    EXPECT_EQ(remote.requests()[0].headers["authorization"], "Bearer secret-123");
}

TEST_F(AssistantsDesktopTests, anAnswerTakesTheKeyboardFromNobody)
{
    addLocal(server);
    isHoldingBack = true;
    run(u"ai.ask"_s, u"Why?"_s);
    ASSERT_TRUE(hasKeyboard(u"AI Response"_s));
    QLineEdit elsewhere;
    presentWindow(elsewhere);
    ASSERT_TRUE(hasKeyboard(elsewhere));
    type(u"a"_s);
    isHoldingBack = false;
    ASSERT_TRUE(answers());
    type(u"b"_s);
    EXPECT_TRUE(comesTrue([&] { return elsewhere.text() == u"ab"_s; })) << elsewhere.text().toStdString();
}

TEST_F(AssistantsDesktopTests, anAnswerGivesTheKeyboardBackToTheLauncher)
{
    addLocal(server);
    QWidget another; // the window manager would prefer it
    presentWindow(another);
    ASSERT_TRUE(hasKeyboard(another));
    LauncherPanelController panel(launcher.services());
    for (const QString& button : {u"Close"_s, u"Copy"_s}) {
        CommandRequest question{{}, u"Why?"_s};
        question.command.id = {u"ai.ask"_s};
        performCommand(panel, question);
        ASSERT_TRUE(answers());
        panel.show();
        ASSERT_TRUE(hasKeyboard(panel.window()));
        const OpenDialog answer(u"AI Response"_s);
        ApplicationWindows::activate(desktopWindow(answer.window())); // as a click does
        ASSERT_TRUE(hasKeyboard(answer.window()));
        answer.press(button);
        EXPECT_TRUE(hasKeyboard(panel.window())) << button.toStdString();
    }
}

TEST_F(AssistantsDesktopTests, copiesAnswers)
{
    addLocal(server);
    run(u"ai.ask"_s, u"Why?"_s);
    ASSERT_TRUE(answers());
    OpenDialog(u"AI Response"_s).press(u"Copy"_s);
    EXPECT_TRUE(comesTrue([] { return clipboard() == "Answer 1"; }));

    run(u"ai.translate"_s, u"Hello"_s);
    const OpenPage window(u"Translate"_s);
    ASSERT_TRUE(hasKeyboard(window.page()));
    press(u"ctrl+Return"_s);
    ASSERT_TRUE(window.says(u"Translation ready"_s));
    window.button(u"Copy Result"_s).click();
    ASSERT_TRUE(window.says(u"Translation copied"_s));
    EXPECT_EQ(clipboard(), "Answer 2");
}

TEST_F(AssistantsDesktopTests, anAwaitedAnswerMakesWayForAnotherProgramAndForTheEnd)
{
    AIProviderCoordinator::applicationSupport()->upsert(localProvider(u"a"_s, server.address().text()), std::nullopt);
    isHoldingBack = true;
    const AskingDravlin dravlin;
    ASSERT_TRUE(isAsked(1));
    QWidget program;
    presentWindow(program);
    EXPECT_TRUE(comesTrue([&] {
        const auto fromTheTop = ApplicationWindows::all();
        return !fromTheTop.isEmpty() && fromTheTop.first().id == program.winId();
    }));
}

// The last one, since the keyring stays locked.
TEST_F(AssistantsDesktopTests, quitsWhileTheKeyringKeepsItWaiting)
{
    AIProviderCoordinator::applicationSupport()->upsert(remoteProvider(u"a"_s, u"https://localhost:1"_s), u"secret"_s);
    allowSessionService("org.gnome.keyring.SystemPrompter");
    lockKeyring();
    const AskingDravlin dravlin;
    EXPECT_TRUE(comesTrue([] {
        return !xdotool({u"search"_s, u"--onlyvisible"_s, u"--class"_s, u"prompter"_s}).isEmpty();
    }));
}
