#include "OpenForm.h"
#include "Steps.h"

using namespace Qt::StringLiterals;

namespace {

void end(OpenForm& form, Person& person)
{
    const int ending = person.dice.below(10);
    if (ending < 6)
        form.save();
    else if (ending < 8)
        form.leave();
    else if (ending < 9)
        form.cancel();
    else
        return form.pullThePlug();
    person.leave();
}

// Most often one of the last that they had to do with.
std::optional<Record> oneOfTheirs(Person& person)
{
    if (!person.unfinished.isEmpty() && person.dice.oneIn(2)) {
        const Unfinished& left = person.dice.pick(person.unfinished);
        if (!left.record.isEmpty())
            return Record{left.kind, left.record};
    }
    const RecordKind& kind = person.dice.pick(recordKinds());
    const QStringList latest = (person.expected.*kind.lines).last(qMin(3, (person.expected.*kind.lines).size()));
    return latest.isEmpty() ? std::nullopt : std::optional(Record{&kind, person.dice.pick(latest)});
}

QString nameOf(const Record& record) { return record.kind->nameOf(record.kind->textsOf(record.line)); }

void find(const Record& record, Person& person)
{
    person.goToLetter();
    person.openLauncher();
    person.type(record.kind->scope + nameOf(record));
    person.expect("the launcher doesn’t find a record by its name", [&] {
        const SeenWindow launcher = person.sees();
        return launcher.currentRow() && launcher.currentRow()->name.startsWith(nameOf(record));
    });
}

// Workflows have a window of their own, which leads to the form for a new one or for that of this name.
void openWorkflow(const QString& name, Person& person)
{
    person.goToLetter();
    person.press(u"alt+shift+w"_s);
    person.waitForWindow(u"Workflows"_s);
    if (person.expected.workflows.isEmpty())
        return person.press(u"enter"_s);
    person.push(u"Add / Edit"_s);
    person.waitForWindow(u"Add or Edit Workflow"_s);
    const auto isChosen = [&] {
        const SeenWindow window = person.sees();
        return std::ranges::any_of(window.controls,
            [&](const SeenControl& control) { return control.role == SeenControl::choice && control.name == name; });
    };
    for (qsizetype workflow = 0; !name.isEmpty() && workflow < person.expected.workflows.size() && !isChosen();
         ++workflow)
        person.press(u"down"_s);
    person.press(u"enter"_s);
}

void writeOne(Person& person)
{
    const RecordKind& kind = person.dice.pick(recordKinds());
    if (kind.hasOwnWindow()) {
        openWorkflow({}, person);
    } else {
        person.goToLetter();
        person.openLauncher();
        person.type("cmd: "_L1 + kind.command);
        person.press(u"enter"_s);
    }
    OpenForm form(person, kind);
    form.work();
    end(form, person);
}

void changeOne(Person& person)
{
    const auto record = oneOfTheirs(person);
    if (!record)
        return;
    if (record->kind->hasOwnWindow()) {
        openWorkflow(nameOf(*record), person);
    } else {
        find(*record, person);
        if (record->kind->linesToEdit > 0)
            person.press(u"menu"_s);
        for (int line = 0; line < record->kind->linesToEdit; ++line)
            person.press(u"down"_s);
        person.press(u"enter"_s);
    }
    OpenForm form(person, *record->kind, record->line);
    form.work();
    end(form, person);
}

void deleteOne(Person& person)
{
    const auto record = oneOfTheirs(person);
    if (!record || record->kind->hasOwnWindow())
        return;
    find(*record, person);
    person.press(u"ctrl+delete"_s);
    person.waitForWindow(u"Delete %1?"_s.arg(record->kind->name));
    if (person.dice.oneIn(3)) {
        person.leave();
    } else {
        person.press(u"enter"_s);
        person.waitForWindow(u"Dravlin"_s);
        remember(person, *record, {});
    }
    person.leave();
}

void markOne(Person& person)
{
    const auto record = oneOfTheirs(person);
    if (!record || record->kind->hasOwnWindow())
        return;
    find(*record, person);
    person.press(u"ctrl+shift+f"_s);
    Texts texts = record->kind->textsOf(record->line);
    QString& mark = texts[u"Favorite"_s];
    mark = mark.isEmpty() ? u"yes"_s : QString();
    remember(person, *record, record->kind->lineOf(texts));
    person.leave();
}

void syncOne(Person& person)
{
    const auto record = oneOfTheirs(person);
    sync(person, record && !person.dice.oneIn(4) ? *record : Record{&person.dice.pick(recordKinds()), {}});
}

constexpr Step steps[] = {
    {"writes a record", 6, writeOne},
    {"changes a record", 6, changeOne},
    {"deletes a record", 1, deleteOne},
    {"marks a record", 1, markOne},
    {"has a record from a sync", 3, syncOne},
};

}

std::span<const Step> recordSteps() { return steps; }
