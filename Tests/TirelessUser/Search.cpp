#include "Search.h"

using namespace Qt::StringLiterals;

namespace {

// By Kind.
constexpr struct {
    QLatin1StringView prefix, key, button;
} scopes[] = {
    {"clip: "_L1, "ctrl+1"_L1, "Clipboard"_L1}, {"app: "_L1, "ctrl+2"_L1, "Apps"_L1},
    {"file: "_L1, "ctrl+3"_L1, "Files"_L1}, {"link: "_L1, "ctrl+4"_L1, "Quicklinks"_L1},
    {"snip: "_L1, "ctrl+5"_L1, "Snippets"_L1}, {"calc: "_L1, "ctrl+6"_L1, "Calc"_L1},
    {"window: "_L1, "ctrl+7"_L1, "Windows"_L1},
    {"settings: "_L1, "ctrl+9"_L1, {}}, // the strip’s arrow lies over its button
};

void clickOnScope(Person& person, const SeenControl& button, const QString& prefix)
{
    person.click(button);
    person.expect("a click on a scope doesn’t choose it", [&] {
        const SeenWindow launcher = person.sees();
        const SeenControl* const field = launcher.currentField();
        return field && field->text == prefix;
    });
}

void chooseScope(Person& person, Kind kind)
{
    const auto& [prefix, key, button] = scopes[int(kind)];
    const int way = person.dice.below(8);
    const SeenWindow launcher = way == 0 && !button.isEmpty() ? person.sees() : SeenWindow();
    if (const SeenControl* const seen = launcher.named(button))
        clickOnScope(person, *seen, prefix);
    else if (way < 3)
        person.press(key);
    else
        person.type(prefix);
}

void typeInPieces(Person& person, const QString& text)
{
    const int first = 1 + person.dice.below(int(text.size()) - 1);
    person.type(text.first(first));
    person.hesitate();
    person.type(text.sliced(first));
}

}

void lookFor(Person& person, Kind kind, const QString& text)
{
    person.goToLetter();
    person.openLauncher();
    if (person.dice.oneIn(4)) {
        person.type(person.dice.anyWord());
        person.hesitate();
        person.press(u"ctrl+a"_s);
    }
    chooseScope(person, kind);
    if (person.dice.oneIn(3))
        typeInPieces(person, text);
    else
        person.type(text);
}

void findAndTake(Person& person, Kind kind, const QString& text, const QString& key)
{
    lookFor(person, kind, text);
    person.hesitate();
    take(person, key);
}

void findAndOpen(Person& person, Kind kind, const QString& text, const QString& key)
{
    lookFor(person, kind, text);
    person.hesitate();
    person.press(key);
    person.expect("the launcher doesn’t make way", [&] { return !person.isOnScreen(u"Dravlin"_s); });
}

void take(Person& person, const QString& key)
{
    person.press(key);
    person.expect("the launcher doesn’t lead back", [&] { return person.isAtLetter(); });
}

void awaitRow(Person& person, const QString& name)
{
    person.expect("the row that fits isn’t the selected one, or isn’t in sight", [&] {
        const SeenWindow launcher = person.sees();
        const SeenControl* const row = launcher.currentRow();
        return row && row->name.startsWith(name.trimmed());
    });
}
