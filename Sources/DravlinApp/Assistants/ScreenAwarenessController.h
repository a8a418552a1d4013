#pragma once

#include "Assistants/ScreenContextCaptureService.h"
#include "Background/Background.h"
#include "Look/Page.h"
#include "Requests/AIExecutionCoordinator.h"

class Label;
class TextField;
class QPushButton;
class TextWell;

// The window that reads another window's text, and asks AI about it once the user has seen it. The text stays until the
// next capture begins. Closing calls a capture or a request off.
class ScreenAwarenessController {
public:
    // Without AI, it still reads.
    explicit ScreenAwarenessController(std::shared_ptr<AIExecutionCoordinator> execution);

    // For that window's application. A blank question leaves the one that is there.
    void show(const std::optional<ApplicationWindow>& target, const std::optional<QString>& initialQuestion);

private:
    void capture();
    void receiveText(std::future<ScreenContextSnapshot> snapshot);
    void analyze();
    void receiveAnswer(std::future<AIProviderResponse> response);
    void copy();
    void callOff();
    QString invitation() const; // to the next step
    void setBusy(bool isBusy);
    void letReturnTakeNextStep();

    const std::shared_ptr<AIExecutionCoordinator> m_execution;
    std::optional<ApplicationWindow> m_target, m_captured;
    std::optional<ScreenContextSnapshot> m_snapshot;
    bool m_isBusy = false;
    Background::Task m_task;

    Page m_page;
    Label* m_source;
    TextWell* m_context;
    TextField* m_question;
    TextWell* m_response;
    StatusLine* m_status;
    QPushButton* m_capture;
    QPushButton* m_analyze;
    QPushButton* m_copy;
};
