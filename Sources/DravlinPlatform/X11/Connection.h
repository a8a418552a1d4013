#pragma once

#include "X11/DesktopError.h"

#include <QByteArray>
#include <QDeadlineTimer>
#include <QHash>

#include <xcb/xcb.h>

#include <array>
#include <cstdlib>
#include <cstring>
#include <memory>

// Where one thread talks to the X server. Qt has a connection of its own, which belongs to the main thread.
namespace X11 {

struct Free {
    void operator()(void* memory) const { std::free(memory); }
};
template <typename Type>
using Owned = std::unique_ptr<Type, Free>;

class Connection {
public:
    Connection(); // throws DesktopError::notReachable
    ~Connection() { xcb_disconnect(m_connection); }
    Connection(Connection&& other) noexcept
        : m_connection(std::exchange(other.m_connection, nullptr)), m_screen(other.m_screen),
          m_atoms(std::move(other.m_atoms))
    {
    }
    Connection& operator=(Connection&&) = delete;

    operator xcb_connection_t*() const { return m_connection; }
    xcb_window_t root() const { return m_screen->root; }

    // Waits for what a request gives. Nothing when the request failed.
    template <typename Fetch, typename Cookie>
    auto reply(Fetch fetch, Cookie cookie) const
    {
        return Owned<std::remove_pointer_t<std::invoke_result_t<Fetch, xcb_connection_t*, Cookie, std::nullptr_t>>>(
            fetch(m_connection, cookie, nullptr));
    }

    // Sends what is pending and waits. Nothing once the deadline has passed, or the other descriptor can be read;
    // throws notReachable.
    Owned<xcb_generic_event_t> nextEvent(const QDeadlineTimer& deadline, int orUntilReadable = -1) const;

    xcb_atom_t atom(const QByteArray& name);
    QList<QByteArray> atomNames(const QList<xcb_atom_t>& atoms) const;

    // What a window says of itself; empty when it says nothing.
    QByteArray property(xcb_window_t window, const QByteArray& name, xcb_atom_t type = XCB_ATOM_ANY);
    std::optional<quint32> number(xcb_window_t window, const QByteArray& name);
    QList<quint32> numbers(xcb_window_t window, const QByteArray& name);

    // To the program of that window, or to whoever watches it for events of the mask. It may go out later.
    template <typename Event>
    void send(const Event& event, xcb_window_t window, quint32 mask = XCB_EVENT_MASK_NO_EVENT) const
    {
        std::array<char, 32> sent = {}; // this long whatever the kind, and most kinds are shorter
        static_assert(sizeof event <= sent.size());
        std::memcpy(sent.data(), &event, sizeof event);
        xcb_send_event(m_connection, false, window, mask, sent.data());
    }

    static constexpr quint32 toWindowManager = // where the window is the root
        XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;

    // Asks it to do something with a window. It may refuse in silence.
    void askWindowManager(xcb_window_t window, const QByteArray& message, const std::array<quint32, 5>& data);

    // None where nobody holds it; throws notReachable.
    xcb_window_t selectionOwner(const QByteArray& selection);

    // A window that nobody sees, to take part in conversations.
    xcb_window_t createHiddenWindow(quint32 eventMask) const;
    // Windows of one program share it.
    quint32 client(xcb_window_t window) const { return window & ~xcb_get_setup(m_connection)->resource_id_mask; }
    bool isOfWindowManager(xcb_window_t window);
    // The desktop's own, to which programs leave the clipboard as they end.
    bool isOfClipboardManager(xcb_window_t window);

private:
    xcb_connection_t* m_connection;
    xcb_screen_t* m_screen = nullptr;
    QHash<QByteArray, xcb_atom_t> m_atoms;
};

}
