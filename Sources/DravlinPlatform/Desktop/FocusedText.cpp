#include "Desktop/FocusedText.h"

#include "Applications/InstalledApplications.h"
#include "Background/DetachedCall.h"
#include "Desktop/AccessibleElements.h"
#include "Desktop/ApplicationWindows.h"
#include "GLib/SessionService.h"
#include "System/CurrentDesktop.h"
#include "Wayland/ActiveProgram.h"
#include "Wayland/WaylandDesktop.h"
#include "X11/DesktopError.h"

#include <QCoreApplication>

#include <atomic>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Element = AccessibleElements::Element;
using Kind = FocusedText::Kind;

namespace {

struct Focus { // small enough for the processor to read it at once
    Kind kind = Kind::unknown;
    bool asksScreenReader = false;
    bool isOnX11 = false;
    qint32 processID = 0;
};

std::atomic<Focus> current, former;

// GTK 4 alone lets programs name their elements, and it asks nobody about keys.
bool asksScreenReader(const Element& element) { return element.path.startsWith("/org/a11y/atspi/accessible/"); }

// Of one connection to where programs describe themselves. A text tells that it gets the keyboard, but in some programs
// not when it has it from the start: there the window tells that it becomes active.
class FocusChanges {
public:
    FocusChanges() : m_elements(3s)
    {
        const Element registry{"org.a11y.atspi.Registry", "/org/a11y/atspi/registry"};
        m_elements.call({"org.freedesktop.DBus", "/org/freedesktop/DBus"}, "org.freedesktop.DBus", "StartServiceByName",
            "(u)", g_variant_new("(su)", registry.program.constData(), 0));
        for (const char* const change : {"focused", "active"}) {
            const auto receive = [](GDBusConnection*, const char* program, const char* path, const char*, const char*,
                                     GVariant* arguments, void* self) {
                static_cast<FocusChanges*>(self)->note({program, path}, arguments);
            };
            m_subscriptions.append(
                g_dbus_connection_signal_subscribe(m_elements.bus(), nullptr, "org.a11y.atspi.Event.Object",
                    "StateChanged", nullptr, change, G_DBUS_SIGNAL_FLAGS_NONE, receive, this, nullptr));
            // Most programs only tell of what somebody wants to hear.
            const QByteArray event = QByteArray("object:state-changed:") + change;
            m_elements.call(registry, "org.a11y.atspi.Registry", "RegisterEvent", "()",
                g_variant_new("(sass)", event.constData(), nullptr, ""));
        }
        const auto forget = [](GDBusConnection*, const char*, const char*, const char*, const char*,
                                GVariant* arguments, void* self) {
            const char* program = nullptr;
            g_variant_get_child(arguments, 0, "&s", &program);
            if (program == static_cast<FocusChanges*>(self)->m_last.program)
                current = Focus(); // few tell when they end
        };
        m_subscriptions.append(
            g_dbus_connection_signal_subscribe(m_elements.bus(), "org.freedesktop.DBus", "org.freedesktop.DBus",
                "NameOwnerChanged", nullptr, nullptr, G_DBUS_SIGNAL_FLAGS_NONE, forget, this, nullptr));
    }
    ~FocusChanges()
    {
        for (const guint subscription : m_subscriptions)
            g_dbus_connection_signal_unsubscribe(m_elements.bus(), subscription);
        current = Focus();
    }

    bool haveEnded() const { return g_dbus_connection_is_closed(m_elements.bus()); }

private:
    void note(const Element& element, GVariant* arguments)
    {
        if (!g_variant_is_of_type(arguments, G_VARIANT_TYPE("(siiv*)")))
            return;
        const char* change = nullptr;
        qint32 isOn = 0;
        g_variant_get_child(arguments, 0, "&s", &change);
        g_variant_get_child(arguments, 1, "i", &isOn);
        if (isOn) {
            m_last = element;
            const qint64 process = processOf(element);
            current = Focus{kindOf(element, change), asksScreenReader(element), ApplicationWindows::hasAny(process),
                qint32(process)};
        } else if (element == m_last || (QByteArrayView(change) == "active" && element.program == m_last.program)) {
            current = Focus(); // else the next one was quicker to tell
        }
    }

    Kind kindOf(const Element& element, QByteArrayView change) const
    {
        try {
            AccessibleElements elements(1s, m_elements.bus());
            // No window of ours is a Wayland desktop's own. The next one may get the keyboard from it without a word.
            if (elements.processOf(element) == QCoreApplication::applicationPid())
                return Kind::unknown;
            const auto focused = change == "active" ? elements.focusedIn(element) : element;
            if (focused && elements.isTerminal(*focused))
                return Kind::terminal;
            const bool isEditor = focused && (elements.stateOf(*focused) & AccessibleElements::editable);
            return isEditor ? Kind::editor : Kind::unknown;
        } catch (const Error<DesktopError>&) {
            return Kind::unknown;
        }
    }

    qint64 processOf(const Element& element) const
    {
        try {
            return AccessibleElements(1s, m_elements.bus()).processOf(element);
        } catch (const Error<DesktopError>&) {
            return 0;
        }
    }

    AccessibleElements m_elements;
    QList<guint> m_subscriptions;
    Element m_last;
};

void listen(const std::stop_token& stop)
{
    const std::unique_ptr<GMainContext, decltype(&g_main_context_unref)> events(
        g_main_context_new(), g_main_context_unref);
    g_main_context_push_thread_default(events.get());
    try {
        GLib::askSessionService("org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus", "GetAddress", g_variant_new("()"));
        const FocusChanges changes;
        const std::stop_callback wakeUp(stop, [&] { g_main_context_wakeup(events.get()); });
        while (!stop.stop_requested() && !changes.haveEnded())
            g_main_context_iteration(events.get(), true);
    } catch (const Error<DesktopError>&) { // then no program tells
    }
    g_main_context_pop_thread_default(events.get());
}

// Those that people have on Sway tell screen readers nothing. GNOME and KDE don't say which program is in use.
bool isInSilentTerminal()
{
    if (!isWaylandDesktop() || isDesktop("GNOME"_L1) || isDesktop("KDE"_L1))
        return false;
    const QString program = QString::fromUtf8(Wayland::activeProgram());
    const auto application = InstalledApplications::find(program, InstalledApplications::lastSeen());
    return application && application->isTerminal;
}

}

// The end of Dravlin waits for no program.
FocusedText::FocusedText()
    : m_thread([](const std::stop_token& stop) { std::ignore = outcomeUnlessStopped([stop] { listen(stop); }, stop); })
{
}

Kind FocusedText::now() { return current.load().kind; }

Kind FocusedText::before() { return former.load().kind; }

bool FocusedText::askedScreenReader() { return former.load().asksScreenReader; }

qint64 FocusedText::processBefore() { return former.load().processID; }

void FocusedText::remember()
{
    Focus focus = current;
    // Not all of those tell that they lose the keyboard, nor all others that they get it.
    if (focus.isOnX11)
        focus.kind = Kind::unknown;
    if (focus.kind == Kind::unknown && isInSilentTerminal())
        focus.kind = Kind::terminal;
    former = focus;
}
