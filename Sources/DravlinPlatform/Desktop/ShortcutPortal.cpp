#include "Desktop/ShortcutPortal.h"

#include "Applications/OwnUnit.h"
#include "Background/Background.h"
#include "Background/Pause.h"
#include "Desktop/AskingWindow.h"
#include "Desktop/GnomeShortcuts.h"
#include "Desktop/KdeShortcuts.h"
#include "GLib/PortalSession.h"
#include "System/CurrentDesktop.h"
#include "System/OwnOfDesktop.h"
#include "System/PreferenceSuite.h"
#include "X11/DesktopError.h"
#include "X11/Keyboard.h"

#include <QDeadlineTimer>

#include <condition_variable>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Answer = ShortcutPortal::Answer;

namespace {

QString allowedKey() { return ownOfDesktop(consentSuite, u"shortcutsAllowed"_s); }

struct {
    std::mutex mutex;
    std::condition_variable_any changed;
    Answer answer = Answer::no;
} standing;

void note(Answer answer)
{
    const std::lock_guard lock(standing.mutex);
    standing.answer = answer;
    standing.changed.notify_all();
}

void remember(bool areAllowed)
{
    if (ShortcutPortal::wereAllowed() == areAllowed)
        return;
    try {
        const QString key = allowedKey();
        PreferenceSuite(consentSuite).change([&](Json::Object& values) { values[key] = {areAllowed}; });
    } catch (const AnyError& error) {
        qWarning("Whether Dravlin has keys of the desktop wasn't noted: %s", error.what());
    }
}

// KDE knows a key by the sign that it writes with Shift, which differs between layouts.
QString asKdeHasIt(QString trigger)
{
    const QString comma = u"SHIFT+comma"_s;
    if (!trigger.endsWith(comma))
        return trigger;
    X11::Connection connection;
    const auto sign = X11::Keyboard(connection).shifted(u',');
    return sign ? trigger.replace(comma, "0x"_L1 + QString::number(*sign, 16)) : trigger;
}

// As portals write them: "ALT+SHIFT+d".
QString trigger(const QString& keys)
{
    static const std::pair<QString, QString> names[] = {
        {u" "_s, {}}, {u","_s, u"comma"_s}, {u"⌥"_s, u"ALT+"_s}, {u"⇧"_s, u"SHIFT+"_s}, {u"⌘"_s, u"CTRL+"_s}};
    QString trigger = keys.toLower();
    for (const auto& [sign, name] : names)
        trigger.replace(sign, name);
    return isDesktop("KDE"_L1) ? asKdeHasIt(trigger) : trigger;
}

// Desktops hand over a held key again and again, and tell when it has gone up. Should that get lost, a later press
// still counts. But GNOME never tells the X server, nor us where the modifiers went up first. So the X server has to
// say whether a press is a new one, or else the time.
class HeldKey {
public:
    bool isNewPress(const QByteArray& id, std::chrono::milliseconds time)
    {
        const auto [lastID, lastTime] = std::exchange(m_last, {id, time});
        const bool isLate = std::exchange(m_nextRepeat, slowestRepeat).hasExpired();
        return lastID != id || (m_isGnome ? !isStillHeld(time - lastTime) : isLate);
    }

    void letGo()
    {
        m_last = {};
        if (!m_isGnome)
            return;
        m_release = std::jthread([](const std::stop_token& stop) {
            try {
                X11::Connection connection;
                X11::Keyboard(connection).letGoOfLostKeys(stop);
            } catch (const Error<DesktopError>&) { // the X server has gone
            }
        });
    }

private:
    static constexpr auto slowestRepeat = 3s; // that people set

    static bool isStillHeld(std::chrono::milliseconds sinceLast)
    {
        X11::Connection connection;
        const X11::Keyboard keyboard(connection);
        // The X server knows which keys are down while a window of ours has the keyboard, and then at least modifiers.
        const bool isDown = !keyboard.otherHeldKeys().isEmpty();
        const bool isUp = !isDown && !keyboard.heldModifiers().isEmpty();
        const auto delay = isDown ? 500ms : 50ms; // at most, on a busy computer
        const auto isDue = [&](std::chrono::milliseconds due) { return std::chrono::abs(sinceLast - due) <= delay; };
        const auto [first, next] = keyboard.timesToRepeat();
        return isDue(next) || (isDue(first) && !isUp);
    }

    const bool m_isGnome = isDesktop("GNOME"_L1);
    std::pair<QByteArray, std::chrono::milliseconds> m_last;
    QDeadlineTimer m_nextRepeat;
    std::jthread m_release;
};

GVariant* listOf(const QList<ShortcutPortal::Shortcut>& shortcuts)
{
    GVariantBuilder builder;
    g_variant_builder_init(&builder, G_VARIANT_TYPE("a(sa{sv})"));
    for (const ShortcutPortal::Shortcut& shortcut : shortcuts) {
        const GLib::Options wishes{{"description", g_variant_new_string(shortcut.title.toUtf8().constData())},
            {"preferred_trigger", g_variant_new_string(trigger(shortcut.keys).toUtf8().constData())}};
        g_variant_builder_add(&builder, "(s@a{sv})", shortcut.id.toUtf8().constData(), GLib::dictionary(wishes));
    }
    return g_variant_builder_end(&builder);
}

}

std::optional<bool> ShortcutPortal::wereAllowed()
{
    const Json::Value value = PreferenceSuite(consentSuite).value(allowedKey());
    const bool* const areAllowed = std::get_if<bool>(&value.content);
    return areAllowed ? std::optional(*areAllowed) : std::nullopt;
}

ShortcutPortal::ShortcutPortal(
    const QList<Shortcut>& shortcuts, const std::optional<ApplicationWindow>& asking, const GivenUp& givenUp)
    : m_shortcuts(shortcuts), m_givenUp(givenUp), m_asking(asking)
{
    start();
}

void ShortcutPortal::start()
{
    note(Answer::awaited);
    m_conversation = std::jthread([this](const std::stop_token& stop) { converse(stop); });
}

void ShortcutPortal::tryAgainFor(const QString& id, const ApplicationWindow& asking)
{
    const Answer known = answer();
    if (known == Answer::yes ? m_arrived.contains(id) : known != Answer::no || wereAllowed() != true)
        return;
    m_conversation = {}; // the old session ends first, since both have one name
    m_asking = asking;
    start();
}

Answer ShortcutPortal::answer(std::chrono::milliseconds patience)
{
    std::unique_lock lock(standing.mutex);
    standing.changed.wait_for(lock, Background::quitting(), patience,
        [] { return standing.answer == Answer::yes || standing.answer == Answer::no; });
    return standing.answer;
}

// Once they were ours, only the user can end that. The portal may restart, or have yet to start at login. Each failure
// makes the next pause longer, for a portal that keeps failing.
void ShortcutPortal::converse(const std::stop_token& stop)
{
    constexpr std::chrono::seconds timeToRestart{1}, longestPause{600};
    auto rest = timeToRestart;
    do {
        const QDeadlineTimer failure(longestPause);
        note(Answer::awaited);
        try {
            receiveKeys(stop);
        } catch (const Error<DesktopError>&) { // the log has it
        }
        if (stop.stop_requested())
            return;
        note(Answer::no);
        rest = failure.hasExpired() ? timeToRestart : std::min(2 * rest, longestPause);
    } while (wereAllowed() == true && pause(rest, stop));
}

void ShortcutPortal::receiveKeys(const std::stop_token& stop)
{
    GLib::PortalSession session("org.freedesktop.portal.GlobalShortcuts", "Dravlin", stop);
    // To be asked for keys, Plasma 6 opens its settings in front of everything. KDE hands over at once what stands in
    // its list already, under Dravlin's name.
    const bool isInKdesList = isDesktop("KDE"_L1) && (hasOwnUnit() || session.isIntroduced());
    if (isInKdesList) {
        for (const Shortcut& shortcut : m_shortcuts)
            KdeShortcuts::add(shortcut.id, shortcut.title, trigger(shortcut.keys));
    }
    session.begin({{"shortcuts", listOf(m_shortcuts)}}); // KDE takes the keys from here alone
    const QByteArray path = session.path();
    HeldKey held;
    session.receiveSignals([&](const QByteArray& signal, GVariant* arguments) {
        if (signal == "ShortcutsChanged" && isInKdesList)
            lookForGivenUpKeys();
        if (!g_variant_is_of_type(arguments, G_VARIANT_TYPE("(osta{sv})")))
            return;
        const char *itsPath = nullptr, *id = nullptr;
        quint64 time = 0;
        g_variant_get(arguments, "(&o&sta{sv})", &itsPath, &id, &time, nullptr);
        if (path != itsPath)
            return;
        try {
            if (signal != "Activated")
                held.letGo();
            else if (held.isNewPress(id, std::chrono::milliseconds(time)))
                press(QString::fromUtf8(id));
        } catch (const Error<DesktopError>&) { // the X server has gone
        }
    });
    if (isInKdesList)
        lookForGivenUpKeys();
    // GNOME 48 calls this refused also when it gives the keys, which it then lists.
    const auto areGiven = [&](const char* method, const QList<GVariant*>& arguments) {
        const auto response = session.ask(method, arguments, {});
        const GLib::Owned<GVariant> given(
            g_variant_lookup_value(response.results.get(), "shortcuts", G_VARIANT_TYPE("a(sa{sv})")));
        return given && g_variant_n_children(given.get()) > 0;
    };
    const auto itself = [&] { return g_variant_new_object_path(path.constData()); };
    bool areAllowed = areGiven("ListShortcuts", {itself()});
    if (!areAllowed) {
        note(Answer::asked);
        const QByteArray asking = nameForPortal(m_asking);
        areAllowed =
            areGiven("BindShortcuts", {itself(), listOf(m_shortcuts), g_variant_new_string(asking.constData())});
    }
    remember(areAllowed);
    require(areAllowed, DesktopError::refused);
    if (isDesktop("GNOME"_L1)) {
        GnomeShortcuts::awaitKeysFromPortal();
        if (GnomeShortcuts::endCommand())
            return; // after a pause, in which the command lets go of the key, GNOME is asked anew
    }
    note(Answer::yes);
    session.waitForEnd();
}

void ShortcutPortal::lookForGivenUpKeys()
{
    QSet<QString> keys;
    for (const Shortcut& shortcut : m_shortcuts) {
        if (KdeShortcuts::isGivenUp(shortcut.id, trigger(shortcut.keys)))
            keys.insert(shortcut.keys);
    }
    QMetaObject::invokeMethod(&m_mainThread, [this, keys] { m_givenUp(keys); });
}

void ShortcutPortal::press(const QString& id)
{
    QMetaObject::invokeMethod(&m_mainThread, [this, id] {
        const auto shortcut = std::ranges::find(m_shortcuts, id, &Shortcut::id);
        if (shortcut == m_shortcuts.end())
            return;
        m_arrived.insert(id);
        shortcut->pressed();
    });
}
