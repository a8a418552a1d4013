#include "Search.h"
#include "Steps.h"

#include <QGuiApplication>
#include <QRegularExpression>
#include <QScreen>

using namespace Qt::StringLiterals;

namespace {

void openFile(Person& person)
{
    const QString name = person.dice.pick(person.files);
    findAndOpen(person, Kind::file, name);
    person.expected.opened.append(u"opened %1/Projects/%2.txt"_s.arg(QDir::homePath(), name));
}

void beginAnotherSession(Person& person)
{
    person.quitDravlin();
    person.startDravlin();
    openFile(person); // while Dravlin still looks through the folders
}

void showFileInItsFolder(Person& person)
{
    findAndOpen(person, Kind::file, person.dice.pick(person.files), u"ctrl+enter"_s);
    person.expected.opened.append(u"opened %1/Projects"_s.arg(QDir::homePath()));
}

// The letter takes a file as its path.
void attachFile(Person& person)
{
    const QString name = person.dice.pick(person.files);
    findAndTake(person, Kind::file, name, u"shift+enter"_s);
    const QString path = u"%1/Projects/%2.txt"_s.arg(QDir::homePath(), name);
    person.expectInLetter(path);
    person.expected.rememberCopy("file_url file://"_L1 + path);
}

void openApplication(Person& person)
{
    findAndOpen(person, Kind::application, u"Viewer"_s);
    person.expected.opened.append(u"opened "_s);
}

void openQuicklink(Person& person)
{
    if (person.expected.quicklinks.isEmpty())
        return;
    const QString quicklink = person.dice.pick(person.expected.quicklinks);
    findAndOpen(person, Kind::quicklink, fieldOf(quicklink, u"title"_s));
    person.expected.opened.append("opened "_L1 + fieldOf(quicklink, u"target"_s));
}

void insertSnippet(Person& person)
{
    if (person.expected.snippets.isEmpty())
        return;
    const QString snippet = person.dice.pick(person.expected.snippets);
    const QString text = fieldOf(snippet, u"content"_s);
    findAndTake(person, Kind::snippet, fieldOf(snippet, u"name"_s));
    person.expectInLetter(text);
    person.expected.rememberCopy("text "_L1 + text);
}

void calculate(Person& person)
{
    const int one = 10 + person.dice.below(90);
    const int other = 10 + person.dice.below(90);
    findAndTake(person, Kind::calculation, u"%1*%2"_s.arg(one).arg(other));
    person.expectInLetter(QString::number(one * other));
    person.expected.rememberCopy(u"text %1"_s.arg(one * other));
}

void encode(Person& person)
{
    const QString word = person.dice.word();
    person.goToLetter();
    person.openLauncher();
    person.type("dev: base64 "_L1 + word);
    person.hesitate();
    take(person);
    const QString encoded = QString::fromLatin1(word.toUtf8().toBase64());
    person.expectInLetter(encoded);
    person.expected.rememberCopy("text "_L1 + encoded);
}

void moveTheLetter(Person& person)
{
    const QRect before = person.placeOfLetter();
    const bool isLeft = person.dice.oneIn(2);
    findAndTake(person, Kind::window, isLeft ? u"left half"_s : u"right half"_s);
    const int middle = QGuiApplication::primaryScreen()->geometry().center().x();
    person.expect("the window isn’t moved", [&] { return (person.placeOfLetter().center().x() < middle) == isLeft; });
    person.placeLetter(before);
}

void changeTheme(Person& person)
{
    const QString theme = person.dice.pick(std::array{u"system"_s, u"light"_s, u"dark"_s});
    lookFor(person, Kind::setting, "theme "_L1 + theme);
    person.hesitate();
    person.press(u"enter"_s);
    static const QRegularExpression former(u"\"theme\":\"[a-z]+\""_s);
    person.expected.settings.replaceInStrings(former, u"\"theme\":\"%1\""_s.arg(theme));
    person.reads();
    person.leave();
}

void pasteACopy(Person& person)
{
    QStringList copies = person.expected.copies;
    copies.removeIf([](const QString& copy) {
        const bool isTypable = !copy.contains(u'\n'); // Return would take a row before they are through
        return !isTypable || copy.startsWith("image "_L1) || copy.startsWith("file_url "_L1);
    });
    if (copies.isEmpty())
        return;
    const QString text = person.dice.pick(copies).section(u' ', 1);
    findAndTake(person, Kind::copy, text, person.dice.pick(std::array{u"enter"_s, u"enter"_s, u"shift+enter"_s}));
    person.expectInLetter(text);
}

void lookForNothing(Person& person)
{
    lookFor(person, Kind(person.dice.below(int(Kind::calculation))), person.dice.word() + person.dice.word());
    person.hesitate();
    person.press(u"enter"_s);
    person.leave();
}

// By its first letters, as on their former machine. Here it isn't installed, and they notice too late that something
// else is listed.
void startAMissingProgram(Person& person)
{
    const QString name = person.dice.pick(std::array{u"browser"_s, u"calendar"_s, u"configuration"_s, u"database"_s,
        u"delivery"_s, u"dictionary"_s, u"disks"_s, u"files"_s, u"firewall"_s, u"graphics"_s, u"matrix"_s, u"network"_s,
        u"photos"_s, u"player"_s, u"studio"_s, u"video"_s, u"weather"_s});
    person.goToLetter();
    person.openLauncher();
    person.type(name.first(3));
    const SeenWindow launcher = person.reads();
    const SeenControl* const row = launcher.currentRow();
    const auto looksDifferent = [row](const QString& kind) { return row->name.endsWith(", "_L1 + kind); };
    if (row
        && std::ranges::none_of(std::array{u"File"_s, u"Clipboard"_s, u"Snippet"_s, u"Quicklink"_s}, looksDifferent))
        person.press(u"enter"_s);
    person.hesitate();
    person.putAway();
}

constexpr Step steps[] = {
    {"opens a file", 5, openFile},
    {"begins another session and opens a file", 3, beginAnotherSession},
    {"shows a file in its folder", 1, showFileInItsFolder},
    {"attaches a file", 1, attachFile},
    {"opens an application", 2, openApplication},
    {"opens a quicklink", 2, openQuicklink},
    {"inserts a snippet", 2, insertSnippet},
    {"calculates", 3, calculate},
    {"encodes a word", 1, encode},
    {"moves the letter", 1, moveTheLetter},
    {"changes the theme", 1, changeTheme},
    {"pastes a copy", 5, pasteACopy},
    {"looks for what isn’t there", 2, lookForNothing},
    {"starts a program that isn’t there", 2, startAMissingProgram},
};

}

std::span<const Step> searchSteps() { return steps; }
