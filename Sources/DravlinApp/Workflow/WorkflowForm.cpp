#include "Workflow/WorkflowForm.h"

#include "Base/UUID.h"
#include "Look/Alert.h"
#include "Text/Words.h"
#include "Windows/WindowLayoutSpec.h"
#include "Workflows/WorkflowActionRegistry.h"
#include "Workflows/WorkflowDefinitionValidator.h"
#include "Workflows/WorkflowRecipeCodec.h"

using namespace Qt::StringLiterals;

namespace {

// By WorkflowRecipeError. The first ones name the line, and the seventh the action.
constexpr QStringView recipeMessages[] = {
    u"Line %1 is invalid. Use copy:, wait:, launch:, reveal:, file:, layout:, or open:.",
    u"Line %1 has an invalid wait value. Use 0–30000 milliseconds.",
    u"Line %1 must contain a complete http:// or https:// URL.",
    u"Line %1 must contain a valid application ID such as firefox-esr.desktop.", // none takes it without the ending
    u"Line %1 must use a home-relative path such as ~/Downloads/report.pdf, without traversal segments.",
    u"Line %1 must use: layout: application.id | window.left-half (or another built-in layout ID).",
    u"This workflow contains an unsupported action: %1.",
    u"Add at least one workflow step.",
    u"The workflow recipe is too large. Keep it within Dravlin’s bounded workflow limit.",
};

QString recipeMessage(const Error<WorkflowRecipeError>& error)
{
    const QString message = recipeMessages[std::size_t(error.kind)].toString();
    if (error.details.empty())
        return message;
    const auto& subject = error.details.front().value;
    const auto* const line = std::get_if<qint64>(&subject);
    return line ? message.arg(*line) : message.arg(std::get<QString>(subject));
}

QString refusalText(const AnyError& error)
{
    if (const auto* const ofRecipe = dynamic_cast<const Error<WorkflowRecipeError>*>(&error))
        return recipeMessage(*ofRecipe);
    const auto* const invalid = dynamic_cast<const Error<WorkflowValidationError>*>(&error);
    if (invalid && invalid->kind == WorkflowValidationError::tooManySteps)
        return u"A workflow has up to %1 steps."_s.arg(WorkflowLimits::maximumSteps);
    if (invalid && invalid->kind == WorkflowValidationError::invalidName)
        return u"The name is too long."_s;
    if (invalid && invalid->kind == WorkflowValidationError::argumentValueTooLarge)
        return u"The text of a step is too long."_s;
    return u"The workflow is invalid or exceeds Dravlin's safety limits."_s;
}

QString help()
{
    QStringList layouts;
    std::ranges::transform(BuiltinWindowLayouts::all(), std::back_inserter(layouts), &WindowLayoutSpec::id);
    const QString help =
        u"One step per line. Supported actions:\n"
        "copy: text\n"
        "wait: milliseconds (0–30000)\n"
        "launch: firefox-esr.desktop\n"
        "reveal: ~/Downloads/file.pdf\n"
        "file: ~/Downloads/file.pdf\n"
        "layout: firefox-esr.desktop | window.left-half\n"
        "open: https://example.com\n"
        "\n"
        "Window layouts: %1.\n"
        "\n"
        "Open URL always asks for confirmation before it runs. Open File and Apply Window Layout also require "
        "confirmation. File paths are limited to your home folder; Launch resolves only installed apps by "
        "application ID."_s;
    return help.arg(layouts.join(u", "_s));
}

Form::Button saveButton(Form& form, const WorkflowDefinitionV1& before, const QString& recipe, const auto& save)
{
    const TextField* const name = form.addField(u"Name"_s, before.name, u"Workflow name"_s);
    TextWell* const steps = form.addTextWell(u"Steps"_s, recipe, TextWell::Kind::code);
    if (before.name.isEmpty())
        steps->selectAll(); // what is typed or pasted replaces the sample
    return {u"Save"_s, [=, shown = steps->text()](const Form::Reply& reply) {
                const QString title = inOneLine(name->text());
                if (title.isEmpty())
                    return reply.refuse(WorkflowForm::refusalTitle, u"A workflow name is required."_s);
                WorkflowDefinitionV1 workflow;
                try {
                    workflow = WorkflowRecipeCodec::parse(before.id, title, steps->text());
                } catch (const AnyError& error) {
                    return reply.refuse(WorkflowForm::refusalTitle, refusalText(error));
                }
                if (steps->text() == shown)
                    workflow.steps = before.steps; // a recipe doesn't tell their identifiers
                save(workflow, reply);
            }};
}

Drafts::Record recordOf(const QString& id) { return {u"workflow"_s, id}; }

Form::Button deleteButton(
    Form* form, const WorkflowDefinitionV1& workflow, const std::function<void(const Form::Reply&)>& remove)
{
    const QString text = u'“' + workflow.name + u"” will be removed from this computer."_s;
    return {
        u"Delete"_s, [=, id = workflow.id](const Form::Reply& reply) {
            const auto confirmed = [=] {
                Drafts::forgetAll(recordOf(id));
                remove(reply);
            };
            Alert::open(form,
                {.title = u"Delete Workflow?"_s, .text = text, .buttons = {{u"Delete"_s, confirmed}, {u"Cancel"_s}}});
        }};
}

}

WorkflowDefinitionV1 WorkflowForm::newWorkflow()
{
    const QMap<QString, QString> sample{{u"text"_s, u"Hello from Dravlin"_s}};
    return {
        .id = "wf."_L1 + newLowerCaseUUID(), .name = {}, .steps = {{u"step-1"_s, WorkflowActions::copyText, sample}}};
}

Form* WorkflowForm::open(QWidget* owner, const WorkflowDefinitionV1& workflow, const Actions& actions)
{
    std::optional<QString> recipe;
    QString sentence = help();
    try {
        recipe = WorkflowRecipeCodec::render(workflow);
    } catch (const AnyError& error) {
        sentence = refusalText(error) + u" No recipe can show it, so its steps stay as they are."_s;
    }

    auto* const form = new Form(owner, actions.remove ? u"Edit Workflow"_s : u"New Workflow"_s, sentence);
    std::vector<Form::Button> buttons;
    if (recipe) {
        buttons.push_back(saveButton(*form, workflow, *recipe, actions.save));
        form->keepDraft(recordOf(actions.remove ? workflow.id : QString()));
    }
    buttons.push_back({u"Cancel"_s});
    if (actions.remove)
        buttons.push_back(deleteButton(form, workflow, actions.remove));
    form->present(buttons, actions.cancelled);
    return form;
}
