#pragma once

#include "Background/Background.h"
#include "Launcher/Errand.h"
#include "Look/Dialog.h"
#include "Requests/AIExecutionCoordinator.h"

class TextField;
class StatusLine;
class TextWell;

// A question on its way, and then its answer. It shows at once that an answer is awaited, so none comes as a surprise.
// After a failure the question can be changed and sent again; closing the window calls it off. It makes way for other
// programs, since it may have to wait for half a minute.
class AIAnswerWindow final : public Dialog {
public:
    struct Surroundings {
        std::shared_ptr<AIExecutionCoordinator> execution;
        Errand errand; // hears how it goes, for whoever looks elsewhere
        std::function<void(const QString& answer)> copy;
        // The window belongs to no other, so this has to give the keyboard back to the one that it covered. The
        // question is empty if it was answered.
        std::function<void(const QString& question)> closed;
    };

    AIAnswerWindow(const QString& question, const Surroundings& surroundings);

private:
    void ask();
    void receive(std::future<AIProviderResponse> response);
    void tellEnding(const QString& sentence);
    void offer(QPushButton& button);

    const Surroundings m_surroundings;
    Background::Task m_request;
    StatusLine* m_status;
    TextField* m_question;
    TextWell* m_answer;
    QPushButton *m_ask, *m_copy;
};
