#include "Desktop/DesktopAppearance.h"

#include "Support/Testing.h"
#include "Support/WindowProperties.h"

#include <QDataStream>
#include <QIODevice>
#include <QVariant>

using namespace Qt::StringLiterals;

namespace {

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
        stream << quint32(order == QDataStream::BigEndian ? 0x01000000 : 0) << quint32(7) << quint32(settings.size());
        for (const auto& [name, value] : settings) {
            const bool isText = value.typeId() == QMetaType::QByteArray;
            stream << quint8(isText) << quint8(0) << quint16(name.size());
            write(name);
            stream << quint32(7) << (isText ? quint32(value.toByteArray().size()) : value.toUInt());
            if (isText)
                write(value.toByteArray());
        }
        setProperty(m_window, "_XSETTINGS_SETTINGS", m_connection.atom("_XSETTINGS_SETTINGS"), 8, document);
    }

private:
    X11::Connection m_connection;
    const xcb_window_t m_window;
};

}

TEST(DesktopAppearanceDesktopTests, followsTheThemeAndTheScaleOfADesktopThatTellsThemOverX11Alone)
{
    qputenv("XDG_CURRENT_DESKTOP", "XFCE");
    EXPECT_FALSE(DesktopAppearance::prefersDark());
    EXPECT_EQ(DesktopAppearance::additionalScale(), 1);

    TestSettings desktop;
    for (const auto& [theme, isDark] : {std::pair("Adwaita-dark", true), {"Mint-Y-Dark-Aqua", true}, {"Adwaita", false},
             {"Arc-Darker", false}, {"", false}}) {
        for (const auto order : {QDataStream::BigEndian, QDataStream::LittleEndian}) {
            desktop.tell({{"Gdk/WindowScalingFactor", 2}, {"Net/ThemeName", QByteArray(theme)}}, order);
            EXPECT_EQ(DesktopAppearance::prefersDark(), isDark) << theme;
            EXPECT_EQ(DesktopAppearance::additionalScale(), 2);
        }
    }

    // Others tell Qt of it in their resolution.
    qputenv("XDG_CURRENT_DESKTOP", "GNOME");
    EXPECT_EQ(DesktopAppearance::additionalScale(), 1);
}
