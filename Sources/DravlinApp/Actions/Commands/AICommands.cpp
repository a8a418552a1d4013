#include "Actions/CommandTables.h"

#include "Actions/Delivery.h"
#include "Assistants/AIAnswerWindow.h"
#include "Assistants/AIAskController.h"
#include "Assistants/AIConversationController.h"
#include "Assistants/AIProviderEditorController.h"
#include "Assistants/AITranslationController.h"
#include "Assistants/ScreenAwarenessController.h"
#include "Dictation/DictationController.h"
#include "Look/Windows.h"
#include "Text/Words.h"

using namespace Qt::StringLiterals;

namespace {

// Single questions. One that got no answer is there again the next time.
class Questions : public QObject {
public:
    explicit Questions(LauncherContext& launcher) : m_launcher(launcher) { }

    void ask(const std::optional<QString>& initialPrompt)
    {
        if (const auto question = trimmedUnlessBlank(initialPrompt))
            return send(*question);
        if (m_form && m_form->isVisible())
            return presentWindow(*m_form);
        const auto keep = [this](const QString& question) { m_unanswered = question; };
        m_form = AIAskController::prompt(
            &m_launcher.window(), m_unanswered, {.asked = std::bind_front(&Questions::send, this), .left = keep});
    }

private:
    void send(const QString& question)
    {
        m_unanswered.clear();
        const auto copy = [&launcher = m_launcher](const QString& answer) {
            copyToClipboard(launcher.errand(),
                Delivery::of(ClipboardCopyBackText{answer, {}}, u"Could not copy response."_s), [] {});
        };
        const auto closed = [this](const QString& unanswered) { m_unanswered = unanswered; };
        new AIAnswerWindow(question,
            {.execution = m_launcher.services().aiExecutionCoordinator,
                .errand = m_launcher.errand(),
                .copy = copy,
                .closed = closed});
    }

    LauncherContext& m_launcher;
    QPointer<QWidget> m_form;
    QString m_unanswered;
};

// Makes way for one of the windows. Without AI the panel stays, and says so.
bool prepareForAI(LauncherContext& launcher)
{
    if (!launcher.services().aiExecutionCoordinator) {
        launcher.errand().tell(u"AI is unavailable. Configure an AI provider first."_s);
        return false;
    }
    launcher.prepareForDedicatedToolWindow();
    return true;
}

void askAI(LauncherContext& launcher, const CommandRequest& request)
{
    if (prepareForAI(launcher))
        launcher.kept<Questions>("ai.ask"_L1, launcher).ask(request.argument);
}

void openConversation(
    LauncherContext& launcher, QLatin1StringView name, AIConversationController::Mode mode, const QString& opened)
{
    if (!prepareForAI(launcher))
        return;
    launcher.kept<AIConversationController>(name, launcher.services().aiExecutionCoordinator, mode).show({});
    launcher.errand().mention(opened);
}

void openAIChat(LauncherContext& launcher, const CommandRequest&)
{
    openConversation(launcher, "ai.chat"_L1, AIConversationController::Mode::chat, u"AI Chat opened"_s);
}

void openAIAgentPlanner(LauncherContext& launcher, const CommandRequest&)
{
    openConversation(launcher, "ai.agent"_L1, AIConversationController::Mode::agentPlanner,
        u"AI Agent Planner opened — planning only"_s);
}

AITranslationController& translation(LauncherContext& launcher)
{
    return launcher.kept<AITranslationController>("ai.translate"_L1, launcher.services().aiExecutionCoordinator);
}

void openAITranslation(LauncherContext& launcher, const CommandRequest& request)
{
    if (!prepareForAI(launcher))
        return;
    translation(launcher).show(request.argument);
    launcher.errand().mention(u"Translate opened — no request sent yet"_s);
}

void openTranslateFromGlobalHotKey(LauncherContext& launcher, const CommandRequest&)
{
    if (prepareForAI(launcher))
        translation(launcher).show(std::nullopt);
}

void openDictation(LauncherContext& launcher, const CommandRequest&)
{
    launcher.prepareForDedicatedToolWindow();
    launcher.kept<DictationController>("ai.dictate"_L1).show();
    launcher.errand().mention(u"Dictation opened — microphone is off until Start"_s);
}

// Works without AI, too.
void openScreenContext(LauncherContext& launcher, const std::optional<QString>& question)
{
    launcher.prepareForDedicatedToolWindow();
    launcher.kept<ScreenAwarenessController>("ai.screen-context"_L1, launcher.services().aiExecutionCoordinator)
        .show(launcher.previousWindow(), question);
}

void openScreenAwareness(LauncherContext& launcher, const CommandRequest& request)
{
    openScreenContext(launcher, request.argument);
    launcher.errand().mention(u"Screen Context opened — nothing captured yet"_s);
}

void openScreenContextFromGlobalHotKey(LauncherContext& launcher, const CommandRequest&)
{
    openScreenContext(launcher, std::nullopt);
}

void openAIProviderSettings(LauncherContext& launcher, const CommandRequest&)
{
    const Errand errand = launcher.errand();
    const auto& providers = launcher.services().aiProviderCoordinator;
    if (!providers)
        return errand.tell(u"AI provider settings are unavailable."_s);
    const auto report = [errand](const QString& closingText) {
        errand.comeBack(); // the keyring may have asked for a password, and the keyboard then goes to the program behind
        errand.leadTo(u"settings: ai"_s);
        errand.mention(closingText);
    };
    errand.mention(u"Opening AI Providers…"_s); // which may have to wait for the keyring
    launcher.kept<AIProviderEditorController>("ai.providers"_L1, providers).manage(launcher.window(), report);
}

}

CommandTable aiCommands()
{
    return {
        {"ai.configure-providers"_L1, openAIProviderSettings, "AI Providers", "Configure optional BYOK AI providers",
            "sparkles", "ai, provider, providers, byok, keychain", "configure ai, ai settings, byok",
            {"open", "Configure"}},
        {"ai.ask"_L1, askAI, "Ask AI", "Send one prompt using your selected AI provider", "sparkles.rectangle.stack",
            "ai, ask, prompt, question, answer", "ask ai, question ai", {"run", "Ask"}},
        {"ai.chat"_L1, openAIChat, "AI Chat", "Open a bounded multi-turn AI conversation",
            "bubble.left.and.bubble.right", "ai, chat, conversation, assistant", "chat ai, open ai chat",
            {"open", "Open"}},
        {"ai.agent"_L1, openAIAgentPlanner, "AI Agent Planner", "Plan and reason without executing Mac actions",
            "point.3.connected.trianglepath.dotted", "ai, agent, plan, planner, reason",
            "agent, ai planner, plan with ai", {"open", "Open"}},
        {"ai.translate"_L1, openAITranslation, "Translate Text", "Translate text only after you choose Translate",
            "character.book.closed", "ai, translate, translation, language", "translate, translation",
            {"open", "Translate"}},
        {"ai.dictate"_L1, openDictation, "Dictation", "Transcribe microphone input on-device after you press Start",
            "mic", "ai, dictation, dictate, speech, voice, microphone", "dictate, voice to text", {"open", "Open"}},
        {"ai.screen-context"_L1, openScreenAwareness, "Screen Context",
            "Capture one window, extract text locally, and review before AI", "rectangle.on.rectangle",
            "ai, screen, context, window, read, analyze", "screen context, read screen, analyze screen",
            {"open", "Open"}},
        {"ai.translate.hot-key"_L1, openTranslateFromGlobalHotKey},
        {"ai.screen-context.hot-key"_L1, openScreenContextFromGlobalHotKey},
    };
}
