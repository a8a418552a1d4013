#include "Desktop/WindowChanges.h"

#include "X11/KeptConnection.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <QWindow>

namespace {

bool isBelowDialog(xcb_window_t id)
{
    const QWindowList all = QGuiApplication::allWindows();
    return std::ranges::any_of(all, [id](const QWindow* dialog) {
        const QWindow* const owner = dialog->isModal() && dialog->isVisible() ? dialog->transientParent() : nullptr;
        return owner && owner->handle() && owner->winId() == id && owner != QGuiApplication::focusWindow();
    });
}

// The window manager writes both at the root window, of whose changes Qt hears anyway.
class Watch : public QObject, public QAbstractNativeEventFilter {
public:
    Watch(QObject& object, const std::function<void()>& act) : QObject(&object), m_act(act) { }

    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override
    {
        const auto* const event = static_cast<const xcb_generic_event_t*>(message);
        const auto* const change = reinterpret_cast<const xcb_property_notify_event_t*>(event);
        const auto* const focus = reinterpret_cast<const xcb_focus_in_event_t*>(event);
        const auto* const offer = reinterpret_cast<const xcb_client_message_event_t*>(event);
        switch (event->response_type & ~sentByProgram) {
        case XCB_PROPERTY_NOTIFY:
            if (m_properties.contains(change->atom))
                m_act();
            return false;
        case XCB_FOCUS_IN:
        case XCB_FOCUS_OUT:
            return isBelowDialog(focus->event);
        case XCB_CLIENT_MESSAGE:
            return offer->data.data32[0] == m_takeFocus && isBelowDialog(offer->window);
        default:
            return false;
        }
    }

private:
    static constexpr quint8 sentByProgram = 0x80;

    const xcb_atom_t m_takeFocus = X11::KeptConnection()->atom("WM_TAKE_FOCUS");
    const QList<xcb_atom_t> m_properties{
        X11::KeptConnection()->atom("_NET_ACTIVE_WINDOW"), X11::KeptConnection()->atom("_NET_CLIENT_LIST_STACKING")};
    const std::function<void()> m_act;
};

}

void whenWindowsChange(QObject& object, const std::function<void()>& act)
{
    if (QGuiApplication::platformName() != u"xcb")
        return;
    try {
        qGuiApp->installNativeEventFilter(new Watch(object, act));
    } catch (const Error<DesktopError>& error) {
        qWarning("Where the user is may be known late: %s", error.what());
    }
}
