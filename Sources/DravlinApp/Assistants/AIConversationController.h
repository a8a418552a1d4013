#pragma once

#include "Background/Background.h"
#include "Look/Page.h"
#include "Requests/AIExecutionCoordinator.h"

class TextField;
class TextWell;

// The chat window, and that of the planner. The conversation lives in memory alone. Closing the window ends neither it
// nor a request: the answer is there the next time.
class AIConversationController {
public:
    enum class Mode { chat, agentPlanner };

    struct Opening {
        std::optional<QString> initialPrompt = std::nullopt; // goes into the field
        bool autoSend = false; // and on to the provider
        bool reset = false; // begins anew, and drops an answer that is still to come
    };

    AIConversationController(std::shared_ptr<AIExecutionCoordinator> execution, Mode mode);

    void show(const Opening& opening);

private:
    void send();
    QList<AIChatMessage> conversationWith(const QString& text) const; // once, if it is sent again after a failure
    void receive(std::future<std::optional<QString>> reply);
    void reset();
    void setWaiting(bool isWaiting);
    void render();

    const std::shared_ptr<AIExecutionCoordinator> m_execution;
    const Mode m_mode;
    QList<AIChatMessage> m_messages;
    bool m_isWaiting = false;
    Background::Task m_request;

    Page m_page;
    TextWell* m_transcript;
    StatusLine* m_status;
    TextField* m_input;
    QList<QWidget*> m_controls; // rest while an answer is awaited
};
