#include "Editors/NoteEditorController.h"

#include "Text/Words.h"

using namespace Qt::StringLiterals;
using namespace RecordForm;

void NoteEditorController::edit(QWidget* owner, const std::optional<LocalNote>& note, const SaveRecord<LocalNote>& save)
{
    const LocalNote given = note.value_or(LocalNote());
    auto* const form = new Form(owner, note ? u"Edit Note"_s : u"New Note"_s,
        u"Notes stay local on this computer and are searchable from Dravlin."_s);
    const auto* const title = form->addField(u"Title"_s, given.title, u"Title"_s);
    const auto* const tags = addListField(*form, u"Tags"_s, given.tags, u"Tags separated by commas"_s);
    auto* const body = form->addTextWell(u"Body"_s, given.body);
    body->setFixedHeight(240);
    const auto* const favorite = form->addCheckBox(u"Favorite"_s, given.favorite);

    const auto read = [=] {
        LocalNote typed = revised(note);
        typed.title = inOneLine(title->text());
        typed.tags = commaList(tags->text());
        typed.body = body->text();
        typed.favorite = favorite->isChecked();
        return typed;
    };
    const auto submit = [=, before = read()](const Form::Reply& reply) {
        const LocalNote typed = read();
        const QString warning = u"Cannot Save Note"_s;
        if (typed.title.isEmpty())
            return reply.refuse(warning, u"A note title is required."_s);
        save(typed, before, answerTo(reply, warning));
    };
    form->keepDraft({u"note"_s, given.id});
    form->present({{u"Save"_s, submit}, {u"Cancel"_s}});
}
