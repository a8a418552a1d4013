#include "Actions/CommandTables.h"

#include "Actions/Delivery.h"
#include "Assistants/AIAskController.h"
#include "Assistants/AIConversationController.h"
#include "Assistants/AIFailure.h"
#include "Assistants/AIProviderEditorController.h"
#include "Assistants/AITranslationController.h"
#include "Assistants/ScreenAwarenessController.h"
#include "Dictation/DictationController.h"
#include "Look/Windows.h"

#include <list>

using namespace Qt::StringLiterals;

namespace {

// The questions that are under way, each with an answer of its own to come.
class Questions : public QObject {
public:
    explicit Questions(LauncherContext& launcher) : m_launcher(launcher) { }

    void ask(const std::optional<QString>& initialPrompt)
    {
        if (m_form && m_form->isVisible() && !initialPrompt)
            return presentWindow(*m_form);
        m_form = AIAskController::prompt(&m_launcher.window(), initialPrompt, std::bind_front(&Questions::send, this));
    }

private:
    void send(const QString& question)
    {
        m_launcher.leaveWord(u"Waiting for AI response…"_s);
        const auto work = [question, execution = m_launcher.services().aiExecutionCoordinator](
                              std::stop_token stop) { return execution->ask(question, {}, stop); };
        const auto request = m_requests.emplace(m_requests.end());
        *request = Background::run(
            this, Background::Kind::longWait, work, [this, request](std::future<AIProviderResponse> response) {
                m_requests.erase(request);
                receive(std::move(response));
            });
    }

    void receive(std::future<AIProviderResponse> answer)
    {
        try {
            const AIProviderResponse response = answer.get();
            m_launcher.leaveWord(u"AI response received"_s);
            const auto delivery = Delivery::of(ClipboardCopyBackText{response.text, {}}, u"Could not copy response."_s);
            const auto copy = [&launcher = m_launcher, delivery] { copyToClipboard(launcher, delivery, [] {}); };
            const auto goBack = [&launcher = m_launcher] {
                if (launcher.window().isVisible()) // the user went on there while waiting
                    launcher.takeKeyboardBack();
            };
            AIAskController::showResponse(response, copy, goBack);
        } catch (const std::exception& error) {
            const QString noProvider = u"No ready AI provider. Open AI Providers to configure one."_s;
            const QString failure = AIFailure::sentence(error, {{AIExecutionError::noReadyProvider, noProvider}});
            // That one comes at once. Others may be late, and would catch what the user types elsewhere.
            if (failure == noProvider)
                m_launcher.say(failure);
            else
                m_launcher.sendWord(failure);
        }
    }

    LauncherContext& m_launcher;
    QPointer<QWidget> m_form;
    std::list<Background::Task> m_requests; // not left to finish, or a slow server would keep Dravlin from quitting
};

// Makes way for one of the windows. Without AI the panel stays, and says so.
bool prepareForAI(LauncherContext& launcher)
{
    if (!launcher.services().aiExecutionCoordinator) {
        launcher.say(u"AI is unavailable. Configure an AI provider first."_s);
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
    launcher.model().setStatusMessage(opened);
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
    launcher.model().setStatusMessage(u"Translate opened — no request sent yet"_s);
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
    launcher.model().setStatusMessage(u"Dictation opened — microphone is off until Start"_s);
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
    launcher.model().setStatusMessage(u"Screen Context opened — nothing captured yet"_s);
}

void openScreenContextFromGlobalHotKey(LauncherContext& launcher, const CommandRequest&)
{
    openScreenContext(launcher, std::nullopt);
}

void openAIProviderSettings(LauncherContext& launcher, const CommandRequest&)
{
    const auto& providers = launcher.services().aiProviderCoordinator;
    if (!providers)
        return launcher.say(u"AI provider settings are unavailable."_s);
    const auto report = [&model = launcher.model(), asked = launcher.model().occasion()](const QString& closingText) {
        model.leadTo(u"settings: ai"_s, asked);
        model.setStatusMessage(closingText);
    };
    launcher.kept<AIProviderEditorController>("ai.providers"_L1, providers).manage(launcher.window(), report);
}

}

CommandTable aiCommands()
{
    return {
        {"ai.configure-providers"_L1, openAIProviderSettings},
        {"ai.ask"_L1, askAI},
        {"ai.chat"_L1, openAIChat},
        {"ai.agent"_L1, openAIAgentPlanner},
        {"ai.translate"_L1, openAITranslation},
        {"ai.translate.hot-key"_L1, openTranslateFromGlobalHotKey},
        {"ai.dictate"_L1, openDictation},
        {"ai.screen-context"_L1, openScreenAwareness},
        {"ai.screen-context.hot-key"_L1, openScreenContextFromGlobalHotKey},
    };
}
