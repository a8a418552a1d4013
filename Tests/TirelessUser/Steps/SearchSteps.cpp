#include "Steps.h"

using namespace Qt::StringLiterals;

namespace {

// Types it, sometimes after something else, and presses Return as soon as they like.
void findAndTake(Person& person, const QString& text)
{
    person.goToLetter();
    person.openLauncher();
    if (person.dice.oneIn(4)) {
        person.type(person.dice.word());
        person.hesitate();
        person.press(u"ctrl+a"_s);
    }
    person.type(text);
    person.hesitate();
    person.press(u"enter"_s);
}

void openFile(Person& person)
{
    const QString name = person.dice.pick(person.files);
    findAndTake(person, "file: "_L1 + name);
    person.expected.opened.append(u"opened %1/Projects/%2.txt"_s.arg(QDir::homePath(), name));
}

void calculate(Person& person)
{
    const int one = 10 + person.dice.below(90);
    const int other = 10 + person.dice.below(90);
    findAndTake(person, u"%1*%2"_s.arg(one).arg(other));
    person.expected.letter += QString::number(one * other);
    person.expected.copies.append(u"text %1"_s.arg(one * other));
}

void pasteACopy(Person& person)
{
    if (person.expected.copies.isEmpty())
        return;
    const QString text = person.dice.pick(person.expected.copies).section(u' ', 1);
    findAndTake(person, "clip: "_L1 + text);
    person.expected.letter += text;
}

void lookForNothing(Person& person)
{
    findAndTake(person, person.dice.word() + person.dice.word());
    person.leave();
}

constexpr Step steps[] = {
    {"opens a file", 5, openFile},
    {"calculates", 3, calculate},
    {"pastes a copy", 5, pasteACopy},
    {"looks for what isn’t there", 2, lookForNothing},
};

}

std::span<const Step> searchSteps() { return steps; }
