#include "Desktop/ActiveWindowWatch.h"

#include "X11/KeptConnection.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>

namespace {

// The window manager writes it at the root window, of whose changes Qt hears anyway.
class Watch : public QObject, public QAbstractNativeEventFilter {
public:
    Watch(QObject& object, xcb_atom_t activeWindow, const std::function<void()>& act)
        : QObject(&object), m_activeWindow(activeWindow), m_act(act)
    {
    }

    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override
    {
        constexpr int sentByAnother = 0x80;
        const auto* const event = static_cast<const xcb_generic_event_t*>(message);
        if ((event->response_type & ~sentByAnother) == XCB_PROPERTY_NOTIFY
            && reinterpret_cast<const xcb_property_notify_event_t*>(event)->atom == m_activeWindow)
            m_act();
        return false;
    }

private:
    const xcb_atom_t m_activeWindow;
    const std::function<void()> m_act;
};

}

void whenActiveWindowChanges(QObject& object, const std::function<void()>& act)
{
    if (QGuiApplication::platformName() != u"xcb")
        return;
    try {
        const xcb_atom_t activeWindow = X11::KeptConnection()->atom("_NET_ACTIVE_WINDOW");
        qGuiApp->installNativeEventFilter(new Watch(object, activeWindow, act));
    } catch (const Error<DesktopError>& error) {
        qWarning("Where the user is may be known late: %s", error.what());
    }
}
