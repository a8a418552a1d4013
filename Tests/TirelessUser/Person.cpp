#include "Person.h"

#include <QApplication>
#include <QTest>

using namespace Qt::StringLiterals;
using Key = DesktopUser::Key;

namespace {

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

void waitFor(int milliseconds) { QTest::qWait(milliseconds); }

}

Person::Person(const QString& dravlin, const QStringList& projectFiles) : files(projectFiles), m_build{"", dravlin}
{
    m_letter.setWindowTitle(u"Letter"_s);
    m_letter.setGeometry(40, 500, 500, 250);
    m_letter.show();
    // They write on at its end, wherever a click has put the cursor.
    QObject::connect(&m_letter, &QPlainTextEdit::cursorPositionChanged, [this] {
        if (!m_letter.textCursor().atEnd() || m_letter.textCursor().hasSelection())
            m_letter.moveCursor(QTextCursor::End);
    });
}

void Person::press(const QString& chord)
{
    noteWhere();
    note("presses "_L1 + chord);
    QList<xcb_keysym_t> keys;
    for (const QString& name : chord.split(u'+'))
        keys.append(keyCalled(name));
    m_hands.press(keys);
    waitFor(0);
}

void Person::type(const QString& text)
{
    noteWhere();
    note(u"types “%1”"_s.arg(text));
    const int pause = dice.pick(std::array{0, 0, 20, 60, 120});
    const int slip = dice.oneIn(5) ? dice.below(int(text.size())) : -1;
    for (int index = 0; index < text.size(); ++index) {
        if (index == slip) {
            m_hands.type(u'x');
            waitFor(pause);
            m_hands.press({Key::backspace});
        }
        m_hands.type(text[index]);
        waitFor(pause);
    }
}

void Person::click(const SeenControl& control)
{
    note(u"clicks on “%1”"_s.arg(control.name));
    m_hands.click(control.place.center());
}

void Person::turnWheel(int clicks)
{
    note(u"turns the wheel by %1"_s.arg(clicks));
    for (int click = 0; click < std::abs(clicks); ++click)
        m_hands.click(QCursor::pos(), clicks > 0 ? DesktopUser::wheelDown : DesktopUser::wheelUp);
}

void Person::hesitate() { waitFor(dice.pick(std::array{0, 0, 30, 100, 200, 500})); }

void Person::goToLetter()
{
    if (m_letter.isActiveWindow())
        return;
    note(u"goes to the letter"_s);
    // Never twice in the same place, which would select a word.
    const QPoint place(20 + dice.below(m_letter.width() - 40), 20 + dice.below(m_letter.height() - 40));
    m_hands.click(m_letter.mapToGlobal(place));
    expect("another program’s window doesn’t get the keyboard", [this] { return m_letter.isActiveWindow(); });
}

void Person::copy(const QMap<QByteArray, QByteArray>& formats, ClipboardOwner::Manner manner)
{
    m_copy.reset();
    m_copy = std::make_unique<ClipboardOwner>(formats, manner);
}

SeenWindow Person::sees()
{
    std::optional<SeenWindow> seen;
    for (int attempt = 0; attempt < 10 && !seen; ++attempt) {
        seen = whileEventsRun([this] { return look(m_dravlin->processID()); });
        if (!seen)
            waitFor(50);
    }
    if (!seen)
        throw Complaint{u"Dravlin’s window doesn’t answer"_s, whatIsSeen()};
    return *seen;
}

void Person::openLauncher()
{
    press(u"alt+space"_s);
    expect("the launcher doesn’t come", [] {
        const auto active = ApplicationWindows::active();
        return active && ApplicationWindows::title(*active) == "Dravlin"_L1;
    });
}

void Person::startDravlin()
{
    note(u"starts Dravlin"_s);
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
    press(u"escape"_s);
    if (m_visited.isEmpty())
        return;
    const ApplicationWindow left = m_visited.takeLast();
    expect("a window doesn’t close with Escape", [&] { return !ApplicationWindows::isActive(left); });
    const auto before = std::find_if(m_visited.rbegin(), m_visited.rend(), ApplicationWindows::isOnScreen);
    if (before != m_visited.rend())
        expect("the keyboard isn’t where it was before", [&] { return ApplicationWindows::isActive(*before); });
}

void Person::noteWhere()
{
    const auto active = ApplicationWindows::active();
    if (!active)
        return;
    m_visited.removeIf([&](const ApplicationWindow& window) { return window.id == active->id; });
    m_visited.append(*active);
}

QString Person::whatIsSeen() const
{
    const auto active = ApplicationWindows::active();
    return u"In front is “%1”."_s.arg(active ? ApplicationWindows::title(*active) : QString());
}
