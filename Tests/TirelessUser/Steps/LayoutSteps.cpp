#include "Steps.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

void saveLayout(Person& person)
{
    person.goToLetter();
    person.openLauncher();
    person.type(u"cmd: save current window layout"_s);
    person.press(u"enter"_s);
    person.waitForWindow(u"Save Current Window Layout"_s);
    const QString name = person.dice.word();
    person.type(name);
    if (person.dice.oneIn(4)) {
        person.leave();
        return person.leave();
    }
    person.press(u"enter"_s);
    // They know its name. Whether it holds the right place shows when they apply it.
    const QRegularExpression aboutIt(u'"' + name + u'"');
    person.expect("a window layout isn’t saved", [&] { return !person.present().layouts.filter(aboutIt).isEmpty(); });
    person.expected.layouts += person.present().layouts.filter(aboutIt);
    person.leave();
}

void applyLayout(Person& person)
{
    if (person.expected.layouts.isEmpty())
        return;
    const QString line = person.dice.pick(person.expected.layouts);
    const QString name = QRegularExpression(u"\"name\":\"(\\w+)\""_s).match(line).captured(1);
    const QRect before = person.placeOfLetter(); // where it is whenever they save one
    person.placeLetter({20, 450, 400, 300});
    person.goToLetter();
    person.openLauncher();
    person.type("window: "_L1 + name);
    person.expect("the launcher doesn’t find a window layout", [&] {
        const SeenWindow launcher = person.sees();
        return launcher.currentRow() && launcher.currentRow()->name.startsWith(name);
    });
    person.press(u"enter"_s);
    constexpr int rounding = 2;
    person.expect("a window layout leads elsewhere", [&] {
        const QPoint corners = person.placeOfLetter().topLeft() - before.topLeft();
        const QSize sizes = person.placeOfLetter().size() - before.size();
        return std::max(
                   {std::abs(corners.x()), std::abs(corners.y()), std::abs(sizes.width()), std::abs(sizes.height())})
            <= rounding;
    });
    person.expect("the launcher doesn’t make way", [&] { return !person.glances(); });
    person.placeLetter(before);
}

constexpr Step steps[] = {
    {"saves a window layout", 1, saveLayout},
    {"applies a window layout", 1, applyLayout},
};

}

std::span<const Step> layoutSteps() { return steps; }
