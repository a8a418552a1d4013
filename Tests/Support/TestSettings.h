#pragma once

#include "Support/WindowProperties.h"

#include <QDataStream>
#include <QIODevice>
#include <QVariant>

// Stands in for the desktop's settings, which it tells all programs through a window.
class TestSettings {
public:
    TestSettings() : m_window(m_connection.createHiddenWindow(0))
    {
        xcb_set_selection_owner(m_connection, m_window, m_connection.atom("_XSETTINGS_S0"), XCB_CURRENT_TIME);
    }

    void tell(const QList<std::pair<QByteArray, QVariant>>& settings, QDataStream::ByteOrder order)
    {
        QByteArray document;
        QDataStream stream(&document, QIODevice::WriteOnly);
        stream.setByteOrder(order);
        const auto write = [&](const QByteArray& bytes) {
            stream.writeRawData(bytes.constData(), int(bytes.size()));
            stream.writeRawData("\0\0\0", int(-bytes.size() & 3));
        };
        ++m_changes; // Qt looks at nothing twice
        stream << quint32(order == QDataStream::BigEndian ? 0x01000000 : 0) << m_changes << quint32(settings.size());
        for (const auto& [name, value] : settings) {
            const bool isText = value.typeId() == QMetaType::QByteArray;
            stream << quint8(isText) << quint8(0) << quint16(name.size());
            write(name);
            stream << m_changes << (isText ? quint32(value.toByteArray().size()) : value.toUInt());
            if (isText)
                write(value.toByteArray());
        }
        setProperty(m_window, "_XSETTINGS_SETTINGS", m_connection.atom("_XSETTINGS_SETTINGS"), 8, document);
    }

private:
    X11::Connection m_connection;
    const xcb_window_t m_window;
    quint32 m_changes = 0;
};
