#include "Desktop/ActiveWindowWatch.h"

#include "X11/KeptConnection.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>

namespace {

// The window manager writes it at the root window, of whose changes Qt hears anyway.
class Watch : public QObject, public QAbstractNativeEventFilter {
public:
    Watch(QObject& object, xcb_atom_t property, const std::function<void()>& act)
        : QObject(&object), m_property(property), m_act(act)
    {
    }

    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override
    {
        constexpr int sentByAnother = 0x80;
        const auto* const event = static_cast<const xcb_generic_event_t*>(message);
        if ((event->response_type & ~sentByAnother) == XCB_PROPERTY_NOTIFY
            && reinterpret_cast<const xcb_property_notify_event_t*>(event)->atom == m_property)
            m_act();
        return false;
    }

private:
    const xcb_atom_t m_property;
    const std::function<void()> m_act;
};

void watch(QObject& object, const char* property, const std::function<void()>& act)
{
    if (QGuiApplication::platformName() != u"xcb")
        return;
    try {
        qGuiApp->installNativeEventFilter(new Watch(object, X11::KeptConnection()->atom(property), act));
    } catch (const Error<DesktopError>& error) {
        qWarning("Where the user is may be known late: %s", error.what());
    }
}

}

void whenActiveWindowChanges(QObject& object, const std::function<void()>& act)
{
    watch(object, "_NET_ACTIVE_WINDOW", act);
}

void whenWindowsComeOrGo(QObject& object, const std::function<void()>& act)
{
    watch(object, "_NET_CLIENT_LIST_STACKING", act);
}
