// What people do with the rows of the history: they move among them, mark them and delete them.
#include "Search.h"
#include "Steps.h"

using namespace Qt::StringLiterals;

namespace {

// The text whose row this is, if it is one.
std::optional<QString> textOf(const Person& person, const SeenControl* row)
{
    const QStringList texts = person.expected.copiedTexts();
    const auto found =
        std::ranges::find_if(texts, [row](const QString& text) { return row && row->name.startsWith(text + ", "_L1); });
    return found == texts.end() ? std::nullopt : std::optional(*found);
}

void browse(Person& person)
{
    person.goToLetter();
    person.openLauncher();
    for (int move = person.dice.below(5); move >= 0; --move) {
        const SeenWindow launcher = person.dice.oneIn(4) ? person.sees() : SeenWindow();
        if (const SeenControl* const row = launcher.currentRow())
            person.turnWheel(*row, person.dice.below(9) - 4);
        else
            person.press(
                person.dice.pick(std::array{u"down"_s, u"down"_s, u"down"_s, u"up"_s, u"pagedown"_s, u"pageup"_s}));
    }
}

void takeWhatIsSelected(Person& person)
{
    browse(person);
    person.press(u"down"_s); // brings the selected row back into sight
    const SeenWindow launcher = person.reads();
    const auto text = textOf(person, launcher.currentRow());
    if (!text)
        return person.leave();
    take(person);
    person.expectInLetter(*text);
}

void clickOnARow(Person& person)
{
    browse(person);
    const SeenWindow launcher = person.reads();
    QList<SeenControl> rows;
    for (const SeenControl& control : launcher.controls) {
        if (control.role == SeenControl::row && textOf(person, &control))
            rows.append(control);
    }
    if (rows.size() < 3)
        return person.leave();
    const SeenControl& row = rows[1 + person.dice.below(int(rows.size()) - 2)]; // the outer ones may be cut off
    person.push(row);
    person.expect("a click on a row doesn’t lead back", [&] { return person.isAtLetter(); });
    person.expectInLetter(*textOf(person, &row));
}

// With the wheel somewhere in a long list, they type on.
void findAfterBrowsing(Person& person)
{
    const Belongings& all = person.expected;
    const QStringList records = all.notes + all.quicklinks + all.snippets + all.workflows;
    QStringList texts = all.typableTexts();
    // One that they have also written into a record would find that first.
    texts.removeIf([&](const QString& text) { return !records.filter(text.trimmed()).isEmpty(); });
    if (texts.isEmpty())
        return;
    const QString text = person.dice.pick(texts);
    browse(person);
    person.type(text);
    awaitRow(person, text);
    take(person);
    person.expectInLetter(text);
}

// There are more than they care to scroll through.
void lookThroughTheArchive(Person& person)
{
    lookFor(person, Kind::file, u"minutes"_s);
    awaitRow(person, u"Minutes"_s);
    person.turnWheel(*person.sees().currentRow(), person.dice.below(15));
    person.hesitate();
    person.type(person.dice.pick(std::array{u" assembly"_s, u" page"_s, u" of"_s}));
    person.reads();
    awaitRow(person, u"Minutes"_s);
    person.leave();
}

// By its keys, or from the row's menu by the entry's first letter.
void choose(Person& person, const QString& keys, const QString& letter)
{
    if (person.dice.oneIn(2))
        return person.press(keys);
    person.press(u"menu"_s);
    person.hesitate();
    person.press(letter);
}

// One of the texts in the history, which Return would take now. Empty where there is none yet.
QString selectACopy(Person& person)
{
    const QStringList texts = person.expected.typableTexts();
    if (texts.isEmpty())
        return {};
    const QString text = person.dice.pick(texts);
    lookFor(person, Kind::copy, text);
    awaitRow(person, text);
    return text;
}

void copyAndPasteByHand(Person& person)
{
    const QString text = selectACopy(person);
    if (text.isEmpty())
        return;
    choose(person, u"ctrl+enter"_s, u"c"_s);
    person.expect("copying a row doesn’t lead back", [&] { return person.isAtLetter(); });
    person.press(u"ctrl+v"_s);
    person.expectInLetter(text);
}

void toggle(QStringList& marks, const QString& mark)
{
    if (!marks.removeOne(mark))
        marks.append(mark);
}

// The one that is selected, by the name under which marks are stored.
void mark(Person& person, const QString& thing)
{
    if (person.dice.oneIn(2)) {
        person.press(u"ctrl+shift+p"_s);
        toggle(person.expected.marks, "pinned "_L1 + thing);
    } else {
        const QString favorite = "favorite "_L1 + thing;
        choose(person, u"ctrl+shift+f"_s, person.expected.marks.contains(favorite) ? u"r"_s : u"a"_s);
        toggle(person.expected.marks, favorite);
    }
    person.hesitate();
    person.leave();
}

void markACopy(Person& person)
{
    const QString text = selectACopy(person);
    if (text.isEmpty())
        return;
    mark(person, "text "_L1 + text);
}

void markAFile(Person& person)
{
    const QString name = person.dice.pick(person.files) + ".txt"_L1;
    lookFor(person, Kind::file, name);
    awaitRow(person, name);
    mark(person, QDir::home().filePath("Projects/"_L1 + name));
}

void deleteACopy(Person& person)
{
    const QString text = selectACopy(person);
    if (text.isEmpty())
        return;
    choose(person, u"ctrl+delete"_s, u"d"_s);
    person.expect("nothing asks before deleting", [&] { return person.sees().title == "Delete clipboard item?"_L1; });
    if (person.dice.oneIn(3)) {
        person.press(u"escape"_s);
    } else {
        person.press(u"enter"_s);
        person.expected.copies.removeOne("text "_L1 + text);
        person.expected.marks.removeIf([&](const QString& mark) { return mark.endsWith(" text "_L1 + text); });
    }
    person.expect("the keyboard isn’t back at the launcher", [&] { return person.sees().title == "Dravlin"_L1; });
    person.leave();
}

constexpr Step steps[] = {
    {"takes the selected row", 4, takeWhatIsSelected},
    {"clicks on a row", 2, clickOnARow},
    {"looks for a copy after browsing", 3, findAfterBrowsing},
    {"looks through the archive", 1, lookThroughTheArchive},
    {"copies a row and pastes it by hand", 2, copyAndPasteByHand},
    {"marks a copy", 2, markACopy},
    {"marks a file", 1, markAFile},
    {"deletes a copy", 2, deleteACopy},
};

}

std::span<const Step> rowSteps() { return steps; }
