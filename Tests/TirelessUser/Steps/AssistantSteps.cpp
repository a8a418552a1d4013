#include "LocalModel.h"
#include "Steps.h"

using namespace Qt::StringLiterals;
using Manner = LocalModel::Manner;

namespace {

Manner drawManner(Dice& dice)
{
    return dice.pick(std::array{Manner::soon, Manner::soon, Manner::soon, Manner::late, Manner::badly, Manner::never});
}

bool isRead(Person& person, const QString& place, const QString& text)
{
    const auto window = person.glances();
    const SeenControl* const well = window ? window->named(place) : nullptr;
    return well && well->text.contains(text);
}

void translate(Person& person)
{
    const QString window = u"Translate"_s;
    const bool isOpen = person.isOnScreen(window);
    person.press(u"alt+shift+t"_s);
    person.waitForWindow(window);
    if (isOpen)
        person.press(u"ctrl+a"_s); // the text before stands there as they left it
    const Manner manner = drawManner(person.dice);
    const QString text = LocalModel::question(person.dice.word(), manner);
    person.type(text);
    person.press(u"ctrl+enter"_s);
    if (manner == Manner::soon || manner == Manner::late) {
        person.expect("The translation isn’t that of the text",
            [&] { return isRead(person, u"Translation"_s, LocalModel::answerTo(text)); });
    } else {
        person.hesitate();
    }
    if (manner == Manner::never || person.dice.oneIn(2))
        person.leave();
}

void ask(Person& person)
{
    const Manner manner = drawManner(person.dice);
    const QString question = LocalModel::question(person.dice.word(), manner);
    if (person.dice.oneIn(2)) {
        person.openLauncher();
        person.type("ask: "_L1 + question);
        person.hesitate();
    } else {
        person.press(u"alt+shift+a"_s);
        person.waitForWindow(u"Ask AI"_s);
        person.press(u"ctrl+a"_s); // it may have been open with another question
        person.type(question);
    }
    person.press(u"enter"_s);
    person.waitForWindow(u"AI Response"_s);
    if (manner == Manner::soon || manner == Manner::late) {
        person.expect("The answer isn’t that to the question",
            [&] { return isRead(person, u"Response"_s, LocalModel::answerTo(question)); });
    }
    person.leave();
}

void chat(Person& person)
{
    const auto& [keys, window, place] = std::tuple(u"alt+shift+c"_s, u"AI Chat"_s, u"Conversation"_s);
    person.press(keys);
    person.waitForWindow(window);
    if (!person.sees().currentField()) // the last answer is still to come
        return person.leave();
    const Manner manner = drawManner(person.dice);
    const QString text = LocalModel::question(person.dice.word(), manner);
    person.press(u"ctrl+a"_s); // a message that failed stands there
    person.type(text);
    person.press(u"enter"_s);
    if (manner == Manner::soon || manner == Manner::late)
        person.expect("The chat doesn’t go on", [&] { return isRead(person, place, LocalModel::answerTo(text)); });
    if (person.dice.oneIn(2))
        person.leave();
}

constexpr Step steps[] = {
    {"translates a text", 5, translate},
    {"asks a question", 3, ask},
    {"chats", 3, chat},
};

}

std::span<const Step> assistantSteps() { return steps; }
