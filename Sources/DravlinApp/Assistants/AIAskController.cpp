#include "Assistants/AIAskController.h"

#include "Look/Form.h"
#include "Text/Words.h"

using namespace Qt::StringLiterals;

QPointer<QWidget> AIAskController::prompt(QWidget* owner, const QString& initialValue, const Answers& answers)
{
    auto* const form = new Form(owner, u"Ask AI"_s, u"Your prompt is sent only after you choose Ask."_s);
    QLineEdit* const field = form->addField({}, initialValue, u"Ask a question"_s);
    field->selectAll(); // for whoever has another one
    const auto ask = [field, answers](const Form::Reply& reply) {
        const auto question = trimmedUnlessBlank(field->text());
        reply.accept();
        if (question)
            answers.asked(*question);
    };
    form->present({{u"Ask"_s, ask}, {u"Cancel"_s}}, [field, answers] { answers.left(field->text()); });
    return form;
}
