#pragma once

#include "Assistants/AIProviderForm.h"
#include "Background/Background.h"
#include "Providers/AIProviderCoordinator.h"

// Leads the user from the list of providers to their forms and back, until they are done. Each time the list shows what
// is stored. No request is made from here.
class AIProviderEditorController : public QObject {
public:
    explicit AIProviderEditorController(std::shared_ptr<AIProviderCoordinator> providers);

    // Ends with a sentence for the status line. While it is under way, another call brings its window to the front.
    void manage(QWidget& owner, std::function<void(const QString& closingText)> done);

private:
    using Change = std::function<void(AIProviderCoordinator&, std::stop_token)>;

    void beginRound();
    void showList();
    void chooseNewDriver();
    void edit(const AIProviderStatus& provider);
    void apply(const Change& change, const Form::Reply& reply);
    void leaveForm();
    void finish(const QString& closingText);

    const std::shared_ptr<AIProviderCoordinator> m_providers;
    QPointer<QWidget> m_owner;
    std::function<void(const QString&)> m_done; // while it is under way
    AIProviderSnapshot m_stored; // when this round began
    bool m_missesKeyring = false; // and with it keys that may be stored
    QPointer<Dialog> m_dialog;
    bool m_hasFailed = false; // to store what stands in the open form
    // Not left to finish: a keyring's prompt would keep Dravlin from quitting.
    Background::Task m_work;
};
