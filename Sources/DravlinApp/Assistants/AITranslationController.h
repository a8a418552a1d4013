#pragma once

#include "Background/Background.h"
#include "Look/Page.h"
#include "Requests/AIExecutionCoordinator.h"

class QLineEdit;
class QPushButton;
class TextWell;

// The translate window. Closing it, or another text, calls a translation off.
class AITranslationController {
public:
    explicit AITranslationController(std::shared_ptr<AIExecutionCoordinator> execution);

    // With that text to translate. Without one, all is as the user left it.
    void show(const std::optional<QString>& initialText);

private:
    void translate();
    void receive(std::future<AIProviderResponse> response);
    void copy();
    void beginAnew();
    void setBusy(bool isBusy);

    const std::shared_ptr<AIExecutionCoordinator> m_execution;
    Background::Task m_request;
    bool m_isBusy = false;

    Page m_page;
    QLineEdit* m_target;
    TextWell* m_source;
    TextWell* m_result;
    StatusLine* m_status;
    QPushButton* m_translate;
    QPushButton* m_copy;
};
