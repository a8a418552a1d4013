#pragma once

#include "Background/Background.h"
#include "Look/Page.h"
#include "Requests/AIExecutionCoordinator.h"

class TextField;
class QPushButton;
class TextWell;

// The translate window. Closing it, or opening it anew, calls a translation off.
class AITranslationController {
public:
    explicit AITranslationController(std::shared_ptr<AIExecutionCoordinator> execution);

    // With that text to translate, or an empty well. The language stays as the user left it.
    void show(const std::optional<QString>& initialText);

private:
    void translate();
    void receive(std::future<AIProviderResponse> response);
    void copy();
    void callOff();
    void setBusy(bool isBusy);

    const std::shared_ptr<AIExecutionCoordinator> m_execution;
    Background::Task m_request;

    Page m_page;
    TextField* m_target;
    TextWell* m_source;
    TextWell* m_result;
    StatusLine* m_status;
    QPushButton* m_translate;
    QPushButton* m_copy;
};
