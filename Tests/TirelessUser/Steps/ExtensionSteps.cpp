#include "Steps.h"

using namespace Qt::StringLiterals;

namespace {

void run(Person& person, const QString& command)
{
    person.openLauncher();
    person.type("ext: "_L1 + command);
    person.hesitate();
    person.press(u"enter"_s);
}

void runScript(Person& person)
{
    const QString word = person.dice.word();
    run(person, "greet "_L1 + word);
    person.expected.rememberCopy("text Hello "_L1 + word);
    person.hesitate();
    person.leave();
}

void runJavaScript(Person& person)
{
    const QString word = person.dice.word();
    run(person, "measure "_L1 + word);
    person.expect("An extension’s answer doesn’t come", [&] {
        const auto launcher = person.glances();
        const SeenControl* const row = launcher ? launcher->currentRow() : nullptr;
        return row && row->name.startsWith(word + " measured"_L1);
    });
    person.press(u"enter"_s);
    person.expected.rememberCopy("text Length of "_L1 + word);
}

void runWhatFails(Person& person)
{
    run(person, person.dice.pick(std::array{u"stumble"_s, u"dawdle"_s, u"brood"_s}));
    person.hesitate();
    person.leave();
}

constexpr Step steps[] = {
    {"runs a script", 3, runScript},
    {"runs a JavaScript extension", 3, runJavaScript},
    {"runs an extension that fails or hangs", 2, runWhatFails},
};

}

std::span<const Step> extensionSteps() { return steps; }
