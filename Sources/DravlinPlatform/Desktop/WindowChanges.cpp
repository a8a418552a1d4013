#include "Desktop/WindowChanges.h"

#include "Desktop/ApplicationWindows.h"
#include "System/CurrentDesktop.h"
#include "X11/KeptConnection.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>

using namespace Qt::StringLiterals;

namespace {

class Watch : public QObject, public QAbstractNativeEventFilter {
public:
    Watch(QObject& object, const std::function<void()>& act, const std::function<bool(quint32)>& isBarred)
        : QObject(&object), m_act(act), m_isBarred(isBarred)
    {
    }

    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override
    {
        // The window manager writes both at the root window, of whose changes Qt hears anyway.
        const auto* const change = static_cast<const xcb_property_notify_event_t*>(message);
        const bool isProperty = change->response_type == XCB_PROPERTY_NOTIFY;
        if (isProperty && m_properties.contains(change->atom))
            m_act();
        if (isProperty && change->atom == m_state && isIconByNameAlone(change->window))
            return true;
        // A window gets the keyboard, loses it, or is offered it. All three name the window at the same place.
        const auto* const news = static_cast<const xcb_client_message_event_t*>(message);
        const int type = news->response_type & ~sentByProgram;
        const bool isOffer = type == XCB_CLIENT_MESSAGE && news->data.data32[0] == m_takeFocus;
        const bool isBarred = (type == XCB_FOCUS_IN || type == XCB_FOCUS_OUT || isOffer) && m_isBarred(news->window);
        if (type == XCB_FOCUS_IN && isBarred)
            m_unheard = news->window;
        else if (type == XCB_FOCUS_OUT && news->window == m_unheard)
            m_unheard = 0;
        else if (m_unheard != 0 && !m_isBarred(m_unheard))
            tellOfKeyboard(std::exchange(m_unheard, 0));
        return isBarred;
    }

private:
    // GNOME also calls so what is on another workspace, and GNOME 48 what has no frame yet.
    static bool isIconByNameAlone(xcb_window_t window)
    {
        constexpr quint32 icon = 3;
        return isDesktop("GNOME"_L1) && X11::KeptConnection()->number(window, "WM_STATE") == icon
            && ApplicationWindows::countsAsShown({.id = window});
    }

    static void tellOfKeyboard(xcb_window_t window)
    {
        xcb_focus_in_event_t news = {};
        news.response_type = XCB_FOCUS_IN;
        news.detail = XCB_NOTIFY_DETAIL_NONLINEAR;
        news.event = window;
        const X11::KeptConnection connection;
        connection->send(news, window);
        xcb_flush(*connection);
    }

    static constexpr int sentByProgram = 0x80;

    const QList<xcb_atom_t> m_properties{
        X11::KeptConnection()->atom("_NET_ACTIVE_WINDOW"), X11::KeptConnection()->atom("_NET_CLIENT_LIST_STACKING")};
    const xcb_atom_t m_state = X11::KeptConnection()->atom("WM_STATE");
    const xcb_atom_t m_takeFocus = X11::KeptConnection()->atom("WM_TAKE_FOCUS");
    const std::function<void()> m_act;
    const std::function<bool(quint32)> m_isBarred;
    xcb_window_t m_unheard = 0; // got the keyboard while it was barred
};

}

void whenWindowsChange(
    QObject& object, const std::function<void()>& act, const std::function<bool(quint32 window)>& isBarred)
{
    if (QGuiApplication::platformName() != u"xcb")
        return;
    try {
        qGuiApp->installNativeEventFilter(new Watch(object, act, isBarred));
    } catch (const Error<DesktopError>& error) {
        qWarning("Where the user is may be known late: %s", error.what());
    }
}
