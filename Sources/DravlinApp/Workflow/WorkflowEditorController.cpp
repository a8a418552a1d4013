#include "Workflow/WorkflowEditorController.h"

#include "Look/Alert.h"
#include "Look/Windows.h"
#include "Workflows/WorkflowLauncherCommands.h"

using namespace Qt::StringLiterals;

void WorkflowEditorController::manage(QWidget& owner, const Ending& ending)
{
    if (m_ending) {
        if (m_dialog && m_dialog->isVisible())
            presentWindow(*m_dialog);
        return;
    }
    m_owner = &owner;
    m_ending = ending;
    m_editedID.clear();
    beginRound();
}

void WorkflowEditorController::beginRound()
{
    const auto read = [store = m_store](std::stop_token) {
        try {
            store->takeNews();
        } catch (const std::exception& error) {
            qWarning("The workflows are listed as they were: %s", error.what());
        }
        return store->list();
    };
    const auto show = [this](std::future<QList<WorkflowDefinitionV1>> workflows) {
        m_stored = workflows.get();
        showList();
    };
    Background::run(this, Background::Kind::longWait, read, show).letFinish();
}

void WorkflowEditorController::showList()
{
    const bool isEmpty = m_stored.isEmpty();
    QStringList items;
    int chosen = 0;
    for (const WorkflowDefinitionV1& workflow : m_stored) {
        if (workflow.id == m_editedID)
            chosen = int(items.size());
        items.append(workflow.name + u" — "_s + WorkflowLauncherCommands::stepCount(workflow.steps.size()));
    }
    QComboBox* const choice = Controls::choice(u"Workflow"_s, isEmpty ? QStringList{u"No workflows yet"_s} : items);
    choice->setDisabled(isEmpty);
    choice->setCurrentIndex(chosen);

    const auto run = [this, choice] { end().run(m_stored.at(choice->currentIndex()).id); };
    std::vector<Alert::Button> buttons = {{u"Run"_s, run}, {u"Add / Edit"_s, [this] { chooseForEditing(); }}};
    if (isEmpty)
        buttons = {{u"Create Workflow"_s, [this] { edit(std::nullopt); }}};
    buttons.push_back({u"Done"_s});
    m_dialog = Alert::open(nullptr,
        {.kind = Alert::Kind::information,
            .title = u"Workflows"_s,
            .text = isEmpty ? u"Create a local workflow. Only Dravlin's compiled first-party actions can run."_s
                            : u"Choose a workflow to run, or open the editor to add and manage workflows."_s,
            .content = choice,
            .buttons = buttons,
            .cancelled = [this] { end().closed(); },
            .bond = Dialog::Bond::none});
}

void WorkflowEditorController::chooseForEditing()
{
    QStringList items = {u"+ Create New Workflow"_s};
    for (const WorkflowDefinitionV1& workflow : m_stored)
        items.append(workflow.name);
    QComboBox* const choice = Controls::choice(u"Workflow"_s, items);
    const auto goOn = [this, choice] {
        const int index = choice->currentIndex();
        edit(index > 0 ? std::optional(m_stored.at(index - 1)) : std::nullopt);
    };
    m_dialog = Alert::open(nullptr,
        {.kind = Alert::Kind::question,
            .title = u"Add or Edit Workflow"_s,
            .text = u"Create a new workflow or select one to edit."_s,
            .content = choice,
            .buttons = {{u"Continue"_s, goOn}, {u"Cancel"_s}},
            .cancelled = [this] { beginRound(); },
            .bond = Dialog::Bond::none});
}

void WorkflowEditorController::edit(const std::optional<WorkflowDefinitionV1>& workflow)
{
    const WorkflowDefinitionV1 edited = workflow ? *workflow : WorkflowForm::newWorkflow();
    m_editedID = edited.id;
    const auto save = [this, edited](const WorkflowDefinitionV1& changed, const Form::Reply& reply) {
        apply([changed, edited](WorkflowStore& store) { store.save(changed, edited); },
            u"The workflow could not be saved safely. Check its steps and limits."_s, reply);
    };
    WorkflowForm::Actions actions{.save = save, .remove = {}, .cancelled = [this] { beginRound(); }};
    if (workflow) {
        actions.remove = [this, id = edited.id](const Form::Reply& reply) {
            apply([id](WorkflowStore& store) { store.remove(id); }, u"The workflow could not be deleted."_s, reply);
        };
    }
    m_dialog = WorkflowForm::open(m_owner, edited, actions);
}

void WorkflowEditorController::apply(
    const std::function<void(WorkflowStore&)>& change, const QString& refusal, const Form::Reply& reply)
{
    const auto work = [store = m_store, change](std::stop_token) { change(*store); };
    const auto goOn = [this, refusal, reply](std::future<void> outcome) {
        try {
            outcome.get();
        } catch (const std::exception& error) {
            qWarning("A workflow wasn't changed: %s", qUtf8Printable(errorName(error)));
            return reply.refuse(WorkflowForm::refusalTitle, errorSentence(error, refusal));
        }
        reply.accept();
        beginRound();
    };
    Background::run(this, Background::Kind::longWait, work, goOn).letFinish();
}

WorkflowEditorController::Ending WorkflowEditorController::end() { return *std::exchange(m_ending, std::nullopt); }
