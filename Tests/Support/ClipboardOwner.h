#pragma once

#include "Pasteboard/CopiedFormats.h"
#include "Support/Programs.h"
#include "X11/Connection.h"

#include <QMap>

#include <gtest/gtest.h>

#include <poll.h>
#include <thread>

// A program that has something on the clipboard, well-behaved or not.
class ClipboardOwner {
public:
    enum class Manner {
        honest,
        windowed, // honest, with a window for its user
        remote, // honest, with a window of the X server itself, as VNC servers are
        busy, // answers the first question late
        receiving, // refuses each format at first, as a clipboard manager does until it has all of it
        slow, // makes others wait for the contents
        encoding, // for longer than they usually would
        frozen, // doesn't even name its formats
        silent, // names them and then hangs
        halting, // gives a text and then hangs
        endless, // sends piece after piece
        dying // ends when it is asked for contents
    };

    explicit ClipboardOwner(const QMap<QByteArray, QByteArray>& formats, Manner manner = Manner::honest)
        : m_manner(manner),
          m_window(manner == Manner::remote ? m_connection->root() : m_connection->createHiddenWindow(0))
    {
        if (manner == Manner::windowed)
            openWindow();
        offer(formats);
    }

    void closeWindow()
    {
        xcb_destroy_window(*m_connection, m_shown);
        m_connection->reply(xcb_get_input_focus_reply, xcb_get_input_focus(*m_connection));
    }

    // In place of what it had.
    void offer(const QMap<QByteArray, QByteArray>& formats)
    {
        m_thread = std::jthread();
        m_formats = formats;
        xcb_set_selection_owner(*m_connection, m_window, m_connection->atom("CLIPBOARD"), XCB_CURRENT_TIME);
        m_connection->reply(xcb_get_input_focus_reply, xcb_get_input_focus(*m_connection));
        m_thread = std::jthread([this](const std::stop_token& stop) { serve(stop); });
    }

    xcb_window_t window() const { return m_window; } // a hidden one
    bool isAsked() const { return m_isAsked; }
    bool isAskedForContents() const { return m_isAskedForContents; }

private:
    void openWindow()
    {
        m_shown = xcb_generate_id(*m_connection);
        xcb_create_window(*m_connection, XCB_COPY_FROM_PARENT, m_shown, m_connection->root(), 0, 0, 100, 100, 0,
            XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
        xcb_map_window(*m_connection, m_shown);
        const auto isListed = [&] {
            return m_connection->numbers(m_connection->root(), "_NET_CLIENT_LIST").contains(m_shown);
        };
        ASSERT_TRUE(comesTrue(isListed));
    }

    void serve(const std::stop_token& stop)
    {
        while (!stop.stop_requested() && m_connection) {
            while (const X11::Owned<xcb_generic_event_t> event{xcb_poll_for_event(*m_connection)}) {
                const auto type = event->response_type & 0x7F;
                if (type == XCB_SELECTION_REQUEST)
                    answer(reinterpret_cast<const xcb_selection_request_event_t&>(*event));
                else if (type == XCB_PROPERTY_NOTIFY)
                    continueSending(reinterpret_cast<const xcb_property_notify_event_t&>(*event));
                if (!m_connection)
                    return;
            }
            pollfd readable{xcb_get_file_descriptor(*m_connection), POLLIN, 0};
            ::poll(&readable, 1, 10);
        }
    }

    void answer(const xcb_selection_request_event_t& request)
    {
        const bool isFirst = !m_isAsked.exchange(true);
        if (m_manner == Manner::frozen)
            return;
        if (m_manner == Manner::busy && isFirst)
            std::this_thread::sleep_for(CopyingProgram::patienceForNames + std::chrono::milliseconds(100));
        const QByteArray target = m_connection->atomNames({request.target}).value(0);
        m_isAskedForContents = target != "TARGETS";
        if (target == "TARGETS") {
            QList<xcb_atom_t> atoms;
            for (auto format = m_formats.begin(); format != m_formats.end(); ++format)
                atoms.append(m_connection->atom(format.key()));
            send(request, XCB_ATOM_ATOM, 32, atoms.size(), atoms.constData());
        } else if (m_manner == Manner::receiving && !std::exchange(m_hasRefused, true)) {
            notify(request, XCB_ATOM_NONE);
        } else if (m_manner == Manner::honest || m_manner == Manner::windowed || m_manner == Manner::remote
            || m_manner == Manner::busy || m_manner == Manner::receiving || m_manner == Manner::slow
            || m_manner == Manner::encoding || (m_manner == Manner::halting && target == "UTF8_STRING")) {
            if (m_manner == Manner::slow)
                std::this_thread::sleep_for(std::chrono::milliseconds(400));
            if (m_manner == Manner::encoding)
                std::this_thread::sleep_for(CopyingProgram::patienceForContents + std::chrono::milliseconds(500));
            const QByteArray data = m_formats[target];
            send(request, request.target, 8, data.size(), data.constData());
        } else if (m_manner == Manner::endless) {
            const quint32 watched = XCB_EVENT_MASK_PROPERTY_CHANGE;
            xcb_change_window_attributes(*m_connection, request.requestor, XCB_CW_EVENT_MASK, &watched);
            const quint32 promisedSize = 1;
            send(request, m_connection->atom("INCR"), 32, 1, &promisedSize);
        } else if (m_manner == Manner::dying) {
            m_connection.reset();
        }
    }

    void send(
        const xcb_selection_request_event_t& request, xcb_atom_t type, quint8 format, qsizetype count, const void* data)
    {
        xcb_change_property(*m_connection, XCB_PROP_MODE_REPLACE, request.requestor, request.property, type, format,
            quint32(count), data);
        notify(request, request.property);
    }

    void notify(const xcb_selection_request_event_t& request, xcb_atom_t property)
    {
        xcb_selection_notify_event_t notice = {};
        notice.response_type = XCB_SELECTION_NOTIFY;
        notice.requestor = request.requestor;
        notice.selection = request.selection;
        notice.target = request.target;
        notice.property = property;
        m_connection->send(notice, request.requestor);
        xcb_flush(*m_connection);
    }

    void continueSending(const xcb_property_notify_event_t& event)
    {
        if (event.state != XCB_PROPERTY_DELETE)
            return;
        const QByteArray piece(64 * 1024, 'x');
        xcb_change_property(*m_connection, XCB_PROP_MODE_REPLACE, event.window, event.atom, XCB_ATOM_STRING, 8,
            quint32(piece.size()), piece.constData());
        xcb_flush(*m_connection);
    }

    QMap<QByteArray, QByteArray> m_formats;
    const Manner m_manner;
    std::unique_ptr<X11::Connection> m_connection = std::make_unique<X11::Connection>();
    const xcb_window_t m_window;
    xcb_window_t m_shown = XCB_WINDOW_NONE;
    std::atomic<bool> m_isAsked = false;
    std::atomic<bool> m_isAskedForContents = false;
    bool m_hasRefused = false;
    std::jthread m_thread; // ends before what it uses
};

// For the life of the connection, programs leave to it what they have.
inline X11::Connection serveAsClipboardManager(const ClipboardOwner& owner)
{
    X11::Connection connection;
    xcb_set_selection_owner(connection, owner.window(), connection.atom("CLIPBOARD_MANAGER"), XCB_CURRENT_TIME);
    connection.selectionOwner("CLIPBOARD_MANAGER"); // by now it is
    return connection;
}
