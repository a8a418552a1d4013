#include "Person.h"

#include <QApplication>
#include <QTest>

using namespace Qt::StringLiterals;
using Key = DesktopUser::Key;

namespace {

constexpr int handsWay = 150; // in milliseconds from the keys to the mouse, and back

constexpr std::pair<QLatin1StringView, Key> keyNames[] = {
    {"alt"_L1, Key::alt},
    {"backspace"_L1, Key::backspace},
    {"comma"_L1, Key(',')},
    {"ctrl"_L1, Key::control},
    {"delete"_L1, Key::deletion},
    {"down"_L1, Key::down},
    {"end"_L1, Key::end},
    {"enter"_L1, Key::enter},
    {"escape"_L1, Key::escape},
    {"home"_L1, Key::home},
    {"menu"_L1, Key::menu},
    {"pagedown"_L1, Key::pageDown},
    {"pageup"_L1, Key::pageUp},
    {"shift"_L1, Key::shift},
    {"space"_L1, Key::space},
    {"tab"_L1, Key::tab},
    {"up"_L1, Key::up},
};

xcb_keysym_t keyCalled(const QString& name)
{
    const auto found = std::ranges::find(keyNames, name, &std::pair<QLatin1StringView, Key>::first);
    return found == std::end(keyNames) ? xcb_keysym_t(name.front().unicode()) : xcb_keysym_t(found->second);
}

}

Person::Person(const QString& dravlin, const QStringList& projectFiles) : files(projectFiles), m_build{"", dravlin}
{
    m_letter.setWindowTitle(u"Letter"_s);
    m_letter.setGeometry(40, 500, 500, 250);
    m_letter.show();
    // They write on at its end, whatever a click has chosen.
    const auto goToEnd = [this] {
        if (!m_letter.textCursor().atEnd() || m_letter.textCursor().hasSelection())
            m_letter.moveCursor(QTextCursor::End);
    };
    QObject::connect(&m_letter, &QPlainTextEdit::cursorPositionChanged, goToEnd);
    QObject::connect(&m_letter, &QPlainTextEdit::selectionChanged, goToEnd);
}

void Person::press(const QString& chord)
{
    constexpr qint64 doubleClickInterval = 400;
    const bool isEnter = chord.endsWith("enter"_L1);
    if (isEnter && m_sinceEnter.isValid() && !m_sinceEnter.hasExpired(doubleClickInterval))
        wait(doubleClickInterval); // to read what the last one has led to: a second one at once does nothing there
    noteWhere();
    note("presses "_L1 + chord);
    QList<xcb_keysym_t> keys;
    for (const QString& name : chord.split(u'+'))
        keys.append(keyCalled(name));
    m_hands.hold(keys);
    if (isEnter)
        m_sinceEnter.start();
    wait(dice.pick(std::array{0, 0, 30, 70}));
    if (dice.oneIn(2))
        std::ranges::reverse(keys);
    m_hands.letGo(keys);
    wait(dice.pick(std::array{30, 60, 100})); // a hand has to lift a finger first
}

void Person::type(const QString& text)
{
    noteWhere();
    note(u"types “%1”"_s.arg(text));
    const int pause = dice.pick(std::array{10, 15, 20, 60, 120}); // an input method swaps letters that come at once
    const int slip = dice.oneIn(5) ? dice.below(int(text.size())) : -1;
    for (int index = 0; index < text.size(); ++index) {
        if (index == slip) {
            m_hands.type(u'x');
            wait(pause);
            m_hands.press({Key::backspace});
            wait(pause);
        }
        typeOne(text[index], pause);
    }
    if (isAtLetter())
        write(InputMethod::Script::latin); // it would lose the last syllable as they leave it
}

void Person::typeOne(QChar character, int pause)
{
    const QString keys = InputMethod::keysFor(character);
    if (!keys.isEmpty() || character.isLetter())
        write(keys.isEmpty() ? InputMethod::Script::latin : InputMethod::Script::korean);
    for (const QChar key : keys.isEmpty() ? QString(character) : keys) {
        key == u'\n' ? m_hands.press({Key::enter}) : m_hands.type(key);
        wait(pause);
    }
}

void Person::write(InputMethod::Script script)
{
    if (std::exchange(m_script, script) != script)
        InputMethod::choose(script);
}

void Person::click(const SeenControl& control)
{
    note(u"clicks on “%1”"_s.arg(control.name));
    clickAt(control.place.center());
}

void Person::click(const QString& name) { click(awaitControl(name)); }

void Person::push(const SeenControl& control)
{
    if (!dice.oneIn(3))
        return click(control);
    const int pause = dice.pick(std::array{40, 80, 120, 200});
    note(u"double-clicks on “%1”, with %2 ms between"_s.arg(control.name).arg(pause));
    wait(handsWay);
    m_hands.click(control.place.center());
    wait(pause);
    m_hands.click(control.place.center());
    wait(handsWay);
}

void Person::push(const QString& name) { push(awaitControl(name)); }

SeenControl Person::awaitControl(const QString& name)
{
    std::optional<SeenControl> control;
    expect(qPrintable(u"There is no “%1” to click on"_s.arg(name)), [&] {
        const auto window = glances();
        const SeenControl* const found = !window ? nullptr
            : window->field(name)                ? window->field(name)
                                                 : window->named(name);
        if (found)
            control = *found;
        return control.has_value();
    });
    return *control;
}

void Person::clickAt(QPoint place, DesktopUser::Button button)
{
    wait(handsWay);
    m_hands.click(place, button);
    wait(handsWay);
}

void Person::openTrayMenu()
{
    noteWhere();
    note(u"opens the menu of the icon in the tray"_s);
    clickAt(Tray::icon().place.center(), DesktopUser::right);
}

void Person::turnWheel(const SeenControl& over, int clicks)
{
    note(u"turns the wheel by %1"_s.arg(clicks));
    for (int click = 0; click < std::abs(clicks); ++click)
        m_hands.click(over.place.center(), clicks > 0 ? DesktopUser::wheelDown : DesktopUser::wheelUp);
}

void Person::wait(int milliseconds) { QTest::qWait(milliseconds); }

void Person::hesitate() { wait(dice.pick(std::array{0, 0, 30, 100, 200, 500})); }

void Person::goToLetter()
{
    if (isAtLetter())
        return;
    note(u"goes to the letter"_s);
    clickOn(m_letter);
}

bool Person::isAtLetter() const { return ApplicationWindows::isActive({.id = quint32(m_letter.winId())}); }

void Person::clickOn(const QWidget& window)
{
    constexpr QPoint besideDravlin{10, -10}; // whose windows come to the middle
    clickAt(window.mapToGlobal(window.rect().bottomLeft() + besideDravlin));
    expect("Another program’s window doesn’t get the keyboard", [&] { return window.isActiveWindow(); });
}

void Person::placeLetter(const QRect& place)
{
    note(u"moves the letter"_s);
    m_letter.setGeometry(place);
    expect("another program’s window can’t be moved", [&] { return placeOfLetter() == place; });
}

void Person::restFromCopying()
{
    // Dravlin looks four times a second at most, and for half a second after the end of a program, what another one
    // without windows has may be handed on.
    constexpr int quickest = 600;
    if (m_sinceClipboardChange.isValid() && !m_sinceClipboardChange.hasExpired(quickest))
        wait(quickest - int(m_sinceClipboardChange.elapsed()));
    m_sinceClipboardChange.start();
}

void Person::copy(const QMap<QByteArray, QByteArray>& formats, ClipboardOwner::Manner manner)
{
    restFromCopying();
    m_copy = std::make_unique<ClipboardOwner>(formats, manner);
}

void Person::copyText(const QString& text, ClipboardOwner::Manner manner)
{
    note(u"copies the text “%1”"_s.arg(text));
    copy({{"UTF8_STRING", text.toUtf8()}}, manner);
    expected.rememberCopy("text "_L1 + text);
}

void Person::expectInLetter(const QString& text)
{
    expected.letter += text;
    if (!dice.oneIn(4))
        return;
    expect(
        "Nothing is pasted but what was picked", [this] { return m_letter.toPlainText() == expected.letter; },
        [this] { return u"expected:\n  %1\nbut there is:\n  %2"_s.arg(expected.letter, m_letter.toPlainText()); });
    const QString words = dice.word();
    type(words);
    expected.letter += words;
}

std::optional<SeenWindow> Person::glances() const { return seenIfInFront(look); }

std::optional<SeenWindow> Person::windowInFront() const { return seenIfInFront(::windowInFront); }

void Person::waitForWindow(const QString& title)
{
    expect(qPrintable(u"The window “%1” doesn’t come"_s.arg(title)), [&] { return whereTheyAre() == title; });
    noteWhere();
}

bool Person::isOnScreen(const QString& title) const
{
    return whileEventsRun([this] { return titlesOnScreen(m_dravlin->processID()); }).contains(title)
        || std::ranges::any_of(QApplication::topLevelWidgets(),
            [&](const QWidget* window) { return window->isVisible() && window->windowTitle() == title; });
}

SeenWindow Person::sees()
{
    std::optional<SeenWindow> seen;
    for (int attempt = 0; attempt < 10 && !seen; ++attempt) {
        seen = glances();
        if (!seen)
            wait(50);
    }
    if (!seen)
        throw Complaint{u"Dravlin’s window doesn’t answer"_s, whatIsSeen()};
    return *seen;
}

SeenWindow Person::reads()
{
    constexpr int patience = 10;
    SeenWindow seen = sees();
    for (int look = 0; look < patience; ++look) {
        wait(150);
        const SeenWindow before = std::exchange(seen, sees());
        if (seen == before)
            break;
    }
    return seen;
}

void Person::openLauncher()
{
    const QString launcher = u"Dravlin"_s;
    constexpr int byKeys = 2; // also again: a second click into the tray would make a double-click
    int way = dice.below(8);
    for (bool isThere = false; !isThere; way = byKeys) {
        closeDialogs();
        const bool wasInFront = whereTheyAre() == launcher; // then its key puts it away
        const bool wasThere = isOnScreen(launcher); // else it does that, or gives it the keyboard
        if (wasThere || way >= byKeys) {
            press(u"alt+space"_s);
        } else if (way == 1) {
            noteWhere();
            push(Tray::icon());
        } else { // the desktop has the key
            startDravlinAgain();
        }
        expect("The launcher doesn’t come", [&] {
            const auto front = windowInFront();
            isThere = !wasInFront && front && front->title == launcher;
            return isThere || (front && front->isDialog) || (wasThere && !isOnScreen(launcher));
        });
    }
}

void Person::closeDialogs()
{
    for (auto front = windowInFront(); front && front->isDialog; front = windowInFront()) {
        press(u"escape"_s);
        expect("A form doesn’t close with Escape", [&] { return whereTheyAre() != front->title; });
    }
}

void Person::startDravlinAgain()
{
    noteWhere();
    note(u"starts Dravlin once more"_s);
    outputOf(m_build.program, {});
}

void Person::closeCopyingProgram()
{
    note(u"closes the program from which they copied"_s);
    m_copy.reset();
    m_sinceClipboardChange.start();
}

void Person::startDravlin()
{
    note(u"starts Dravlin"_s);
    m_visited.clear();
    m_dravlin = std::make_unique<RunningBuild>(m_hands, m_build);
    expect("Dravlin doesn’t answer after its start", [this] { return doesDravlinAnswer(); });
}

void Person::quitDravlin()
{
    note(u"ends the session"_s);
    if (!m_dravlin->quits())
        throw Complaint{u"Dravlin doesn’t end"_s};
}

void Person::killDravlin()
{
    note(u"pulls the plug"_s);
    m_dravlin->kill();
}

bool Person::doesDravlinAnswer() const
{
    return whileEventsRun([this] { return answers(m_dravlin->processID()); });
}

Belongings Person::present() const
{
    Belongings present = storedBelongings();
    present.letter = m_letter.toPlainText();
    return present;
}

void Person::note(const QString& deed) { m_diary.append(deed); }

void Person::leave()
{
    std::optional<SeenWindow> left;
    expect("No window has the keyboard", [&] { return (left = windowInFront()) || !whereTheyAre().isEmpty(); });
    if (!left) // it has just closed by itself
        return;
    press(u"escape"_s);
    m_visited.removeAll(left->title);
    expect("A window doesn’t close with Escape", [&] { return whereTheyAre() != left->title; });
    const auto before =
        std::find_if(m_visited.rbegin(), m_visited.rend(), [this](const QString& title) { return isOnScreen(title); });
    if (before != m_visited.rend())
        expect("The keyboard isn’t where it was before", [&] { return whereTheyAre() == *before; });
}

std::optional<SeenWindow> Person::seenIfInFront(std::optional<SeenWindow> (*see)(qint64 processID)) const
{
    // Dravlin itself hears late that another program has the keyboard.
    const auto active = ApplicationWindows::active();
    if (!active || active->processID != m_dravlin->processID())
        return std::nullopt;
    return whileEventsRun([&] { return see(m_dravlin->processID()); });
}

QString Person::whereTheyAre() const
{
    const auto active = ApplicationWindows::active();
    if (active && active->processID != m_dravlin->processID())
        return ApplicationWindows::title(*active);
    const auto window = windowInFront();
    return window ? window->title : QString();
}

void Person::putAway()
{
    constexpr int mostWindows = 5;
    for (int window = 0; window < mostWindows; ++window) {
        wait(300); // one may still come, or give the keyboard to the next
        if (m_letter.isActiveWindow())
            break;
        press(u"escape"_s);
    }
    goToLetter();
}

void Person::noteWhere()
{
    const QString title = whereTheyAre();
    if (title.isEmpty()) // one is just closing
        return;
    m_visited.removeAll(title);
    m_visited.append(title);
}

QString Person::whatIsSeen() const
{
    const auto window = glances();
    const SeenControl* const field = window ? window->currentField() : nullptr;
    const QString typed = field ? field->text : QString(); // where an input method has swapped letters, it was that
    return u"In front is “%1”, and “%2” stands in its field."_s.arg(whereTheyAre(), typed);
}
