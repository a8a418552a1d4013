#include "Assistants/AIAskController.h"

#include "Look/Alert.h"
#include "Look/Form.h"
#include "Look/Windows.h"
#include "Text/Words.h"

using namespace Qt::StringLiterals;

QPointer<QWidget> AIAskController::prompt(
    QWidget* owner, const std::optional<QString>& initialValue, const std::function<void(const QString&)>& asked)
{
    if (const auto question = trimmedUnlessBlank(initialValue)) {
        asked(*question);
        return nullptr;
    }
    auto* const form = new Form(owner, u"Ask AI"_s, u"Your prompt is sent only after you choose Ask."_s);
    const TextField* const field = form->addField({}, {}, u"Ask a question"_s);
    const auto ask = [field, asked](const Form::Reply& reply) {
        const auto question = trimmedUnlessBlank(field->text());
        reply.accept();
        if (question)
            asked(*question);
    };
    form->present({{u"Ask"_s, ask}, {u"Cancel"_s}});
    return form;
}

void AIAskController::showResponse(
    const AIProviderResponse& response, const std::function<void()>& copy, const std::function<void()>& closed)
{
    const auto copyAndClose = [copy, closed] {
        copy();
        closed();
    };
    auto* const well = new TextWell(u"Response"_s, TextWell::Kind::readOnly, response.text);
    well->setFixedHeight(260);
    const auto alert = Alert::open(nullptr,
        {.kind = Alert::Kind::information,
            .title = u"AI Response"_s,
            .text = "Model: "_L1 + response.model,
            .content = well,
            .buttons = {{u"Copy"_s, copyAndClose}, {u"Close"_s}},
            .cancelled = closed,
            .comesLate = true});
    presentUnlessTyping(*alert);
}
