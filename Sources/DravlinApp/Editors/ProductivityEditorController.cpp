#include "Editors/ProductivityEditorController.h"

#include "Text/Words.h"

using namespace Qt::StringLiterals;
using namespace RecordForm;

void ProductivityEditorController::editQuicklink(
    QWidget* owner, const std::optional<Quicklink>& quicklink, const SaveRecord<Quicklink>& save)
{
    const Quicklink given = quicklink.value_or(Quicklink());
    auto* const form = new Form(owner, quicklink ? u"Edit Quicklink"_s : u"New Quicklink"_s,
        u"Use {{query}} in a URL to create a parameterized Quicklink. File/folder targets may use ~."_s);
    const auto* const name = form->addField(u"Name"_s, given.title, u"Name"_s);
    const auto* const target =
        form->addField(u"Target"_s, given.target, u"https://search.example/search?q={{query}}"_s);
    const auto* const kind = form->addChoice(u"Kind"_s, {u"URL"_s, u"File / Folder"_s}, int(given.targetKind));
    const auto* const aliases = addListField(*form, u"Aliases"_s, given.aliases, u"g, search"_s);
    const auto* const tags = addListField(*form, u"Tags"_s, given.tags, u"web, docs"_s);
    const auto* const hotkey =
        form->addField(u"Hotkey"_s, given.hotkey.value_or(QString()), u"Optional metadata, e.g. Ctrl+Shift+G"_s);
    const auto* const favorite = form->addCheckBox(u"Favorite"_s, given.favorite);

    const auto read = [=] {
        Quicklink typed = revised(quicklink);
        typed.title = inOneLine(name->text());
        typed.target = target->text().trimmed();
        typed.targetKind = QuicklinkTargetKind(kind->currentIndex());
        typed.aliases = commaList(aliases->text());
        typed.tags = commaList(tags->text());
        typed.hotkey = optionalText(hotkey->text());
        typed.favorite = favorite->isChecked();
        return typed;
    };
    const auto submit = [=, before = read()](const Form::Reply& reply) {
        const Quicklink typed = read();
        if (typed.title.isEmpty() || typed.target.isEmpty())
            return reply.refuse(u"Cannot Save"_s, u"Quicklink name and target are required."_s);
        save(typed, before, answerTo(reply, u"Cannot Save"_s));
    };
    form->keepDraft({u"quicklink"_s, given.id});
    form->present({{u"Save"_s, submit}, {u"Cancel"_s}});
}

void ProductivityEditorController::editSnippet(
    QWidget* owner, const std::optional<Snippet>& snippet, const SaveRecord<Snippet>& save)
{
    const Snippet given = snippet.value_or(Snippet());
    auto* const form = new Form(owner, snippet ? u"Edit Snippet"_s : u"New Snippet"_s,
        u"Placeholders: {{arg}}, {{clipboard}}, {{selection}}, {{date}}, {{time}}, {{datetime}}, {{uuid}}. "
        "Allowed apps are names or IDs, separated by commas."_s);
    const auto* const name = form->addField(u"Name"_s, given.name, u"Name"_s);
    const auto* const keyword =
        form->addField(u"Keyword"_s, given.keyword.value_or(QString()), u"Optional expansion keyword"_s);
    const auto* const aliases = addListField(*form, u"Aliases"_s, given.aliases, u"reply, sig"_s);
    const auto* const tags = addListField(*form, u"Tags"_s, given.tags, u"email, support"_s);
    const auto* const applications =
        addListField(*form, u"Allowed apps"_s, given.allowedBundleIdentifiers, u"Text Editor, Firefox"_s);
    const auto* const hotkey = form->addField(u"Hotkey"_s, given.hotkey.value_or(QString()), u"Optional metadata"_s);
    auto* const content = form->addTextWell(u"Content"_s, given.content, TextWell::Kind::code);
    content->setFixedHeight(150);
    const auto* const favorite = form->addCheckBox(u"Favorite"_s, given.favorite);

    const auto read = [=] {
        Snippet typed = revised(snippet);
        typed.name = inOneLine(name->text());
        typed.keyword = optionalText(keyword->text());
        typed.aliases = commaList(aliases->text());
        typed.tags = commaList(tags->text());
        typed.allowedBundleIdentifiers = commaList(applications->text());
        typed.hotkey = optionalText(hotkey->text());
        typed.content = content->text();
        typed.favorite = favorite->isChecked();
        return typed;
    };
    const auto submit = [=, before = read()](const Form::Reply& reply) {
        const Snippet typed = read();
        const QString warning = u"Cannot Save"_s;
        if (typed.name.isEmpty() || typed.content.isEmpty())
            return reply.refuse(warning, u"Snippet name and content are required."_s);
        save(typed, before, answerTo(reply, warning));
    };
    form->keepDraft({u"snippet"_s, given.id});
    form->present({{u"Save"_s, submit}, {u"Cancel"_s}});
}
