#pragma once

#include "Background/Background.h"
#include "Documents/WorkflowStore.h"
#include "Workflow/WorkflowForm.h"

// Leads the user from the list of workflows to their forms and back, until one is run or they are done. Each time the
// list shows what is stored.
class WorkflowEditorController : public QObject {
public:
    explicit WorkflowEditorController(std::shared_ptr<WorkflowStore> store) : m_store(std::move(store)) { }

    // One of these ends it.
    struct Ending {
        std::function<void(const QString& workflowID)> run;
        std::function<void()> closed;
    };
    // While it is under way, another call brings its window to the front.
    void manage(QWidget& owner, const Ending& ending);

private:
    void beginRound();
    void showList();
    void chooseForEditing();
    void edit(const std::optional<WorkflowDefinitionV1>& workflow);
    void apply(const std::function<void(WorkflowStore&)>& change, const QString& refusal, const Form::Reply& reply);
    Ending end();

    const std::shared_ptr<WorkflowStore> m_store;
    QPointer<QWidget> m_owner;
    std::optional<Ending> m_ending; // while it is under way
    QList<WorkflowDefinitionV1> m_stored; // when this round began
    QString m_editedID; // of the workflow whose form was open last
    QPointer<Dialog> m_dialog;
};
