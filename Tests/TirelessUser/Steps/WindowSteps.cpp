#include "InstalledExtensions.h"
#include "Steps.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QWindow>

using namespace Qt::StringLiterals;

namespace {

struct Entrance {
    const char* window;
    const char* way; // its keys, or what they type in the launcher
};

constexpr Entrance hotKeys[] = {
    {"AI Chat", "alt+shift+c"},
    {"Ask AI", "alt+shift+a"},
    {"Calendar", "alt+shift+e"},
    {"Contacts", "alt+shift+p"},
    {"Dictation", "alt+shift+d"},
    {"Dravlin Settings", "alt+shift+comma"},
    {"Dravlin Settings", "alt+shift+k"},
    {"Dravlin Updates", "alt+shift+u"},
    {"Screen Context", "alt+shift+s"},
    {"Translate", "alt+shift+t"},
    {"Workflows", "alt+shift+w"},
};

constexpr Entrance commands[] = {
    {"AI Agent Planner", "AI Agent Planner"},
    {"Add Search Location", "Add File Search Location"},
    {"Calendar", "Calendar"},
    {"Dravlin — Launch, search, paste.", "About Dravlin"},
    {"Extensions", "Manage Extensions"},
    {"New Note", "New Note"},
    {"New Quicklink", "Add Quicklink"},
    {"New Snippet", "Add Snippet"},
    {"Translate", "Translate Text"},
};

// In the order of its menu.
constexpr const char* trayWindows[] = {"Dravlin", "AI Chat", "Ask AI", "AI Agent Planner", "Translate", "Dictation",
    "Screen Context", "Workflows", "Calendar", "Contacts", "Extensions"};

void openByKeys(Person& person)
{
    const Entrance& entrance = person.dice.pick(hotKeys);
    person.press(QString::fromUtf8(entrance.way));
    person.waitForWindow(QString::fromUtf8(entrance.window));
}

void openByCommand(Person& person)
{
    const Entrance& entrance = person.dice.pick(commands);
    person.openLauncher();
    person.type(QString::fromUtf8(entrance.way));
    person.hesitate();
    person.press(u"enter"_s);
    person.waitForWindow(QString::fromUtf8(entrance.window));
}

void openFromTray(Person& person)
{
    const int entry = person.dice.below(std::size(trayWindows));
    QString window = QString::fromUtf8(trayWindows[entry]);
    const QString before = person.whereTheyAre();
    person.openTrayMenu();
    for (int above = 0; above <= entry; ++above)
        person.press(u"down"_s);
    person.press(u"enter"_s);
    if (entry == 0) { // a question that waits comes in place of the launcher
        person.expect("Neither the launcher nor a question comes", [&] {
            const auto front = person.windowInFront();
            const bool isQuestion =
                front && front->isDialog && (front->title != before || before == "Add Search Location"_L1);
            if (isQuestion)
                window = front->title;
            return isQuestion || (front && front->title == window);
        });
    }
    person.waitForWindow(window);
}

void leaveSome(Person& person)
{
    for (int count = 1 + person.dice.below(4); count > 0 && person.windowInFront(); --count)
        person.leave();
}

QString textInField(Person& person)
{
    const auto window = person.glances();
    const SeenControl* const field = window ? window->currentField() : nullptr;
    return field ? field->text : QString();
}

void writeSomething(Person& person)
{
    const auto window = person.glances();
    if (!window || !window->currentField())
        return;
    const QString word = person.dice.word();
    person.type(word);
    QString text;
    person.expect("A field takes no keys", [&] { return (text = textInField(person)).contains(word); });
    person.note(u"thinks better of it"_s);
    for (int letter = 0; letter < word.size(); ++letter)
        person.press(u"backspace"_s);
    text.remove(word);
    person.expect("A field takes no keys", [&] { return textInField(person) == text; });
}

// None of these keys presses a button.
void lookAround(Person& person)
{
    const QString text = person.dice.word();
    person.copyText(text);
    openByKeys(person);
    const auto window = person.windowInFront();
    if (!window || window->isDialog || window->title == "Dravlin Settings"_L1)
        return;
    for (int count = person.dice.below(6); count > 0; --count) {
        person.press(person.dice.pick(
            std::array{u"tab"_s, u"up"_s, u"down"_s, u"pageup"_s, u"pagedown"_s, u"home"_s, u"end"_s, u"ctrl+a"_s}));
    }
    const SeenWindow seen = person.sees();
    person.restFromCopying();
    person.press(u"ctrl+c"_s);
    person.hesitate();
    const QString copied = QGuiApplication::clipboard()->text();
    const auto holdsIt = [&](const SeenControl& control) { return (control.name + control.text).contains(copied); };
    if (copied.isEmpty() || (copied != text && std::ranges::none_of(seen.controls, holdsIt)))
        throw Complaint{u"Ctrl+C copies what isn’t there"_s, copied};
    if (!person.expected.copies.contains("text "_L1 + copied))
        person.expected.copies.append("text "_L1 + copied);
}

// Another program wants something, and is gone again before or after they have used Dravlin.
void answerAnotherProgram(Person& person)
{
    QWidget message;
    message.setWindowTitle(u"Message"_s);
    message.setGeometry(1110, 720, 160, 60);
    message.show();
    person.expect("Another program’s window doesn’t open", [&] { return message.windowHandle()->isExposed(); });
    person.hesitate();
    person.clickOn(message);
    if (person.dice.oneIn(2)) {
        openByKeys(person);
        if (person.dice.oneIn(2))
            person.leave();
    }
    person.note(u"has answered the message"_s);
    message.close();
    // The window manager chooses where the keyboard goes, and they choose after it.
    person.expect("Another program’s window doesn’t close",
        [&] { return !ApplicationWindows::countsAsShown({.id = quint32(message.winId())}); });
    person.goToLetter();
}

void endAndStart(Person& person)
{
    const int way = person.dice.below(3);
    if (way == 0) {
        person.killDravlin();
    } else if (way == 1) {
        person.quitDravlin();
    } else {
        person.openLauncher();
        person.type(u"Quit Dravlin"_s);
        person.press(u"enter"_s);
        person.expect("Dravlin doesn’t quit", [&] { return !person.isDravlinRunning(); });
    }
    person.expect("An extension outlives Dravlin", [] { return !isAnyExtensionRunning(); });
    person.startDravlin();
}

constexpr Step steps[] = {
    {"opens a tool window by its keys", 8, openByKeys},
    {"opens a window from the launcher", 4, openByCommand},
    {"opens a window from the tray", 2, openFromTray},
    {"leaves some windows", 6, leaveSome},
    {"writes something where they are", 6, writeSomething},
    {"looks around in a window", 4, lookAround},
    {"answers another program", 3, answerAnotherProgram},
    {"ends Dravlin and starts it", 1, endAndStart},
};

}

std::span<const Step> windowSteps() { return steps; }
