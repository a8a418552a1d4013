#pragma once

#include "Support/Programs.h"

// Hears on the accessibility bus what somebody does who doesn't see: each control or row that they come to, and each
// notification.
class ScreenReader {
public:
    ScreenReader()
    {
        using namespace Qt::StringLiterals;
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(u"/usr/bin/python3"_s, {u"-c"_s, QString::fromUtf8(program)});
        EXPECT_TRUE(hears(u"ready"_s));
    }
    ~ScreenReader()
    {
        m_process.kill();
        m_process.waitForFinished();
    }

    // After what it has heard before.
    testing::AssertionResult hears(const QString& text)
    {
        const QByteArray line = text.toUtf8() + '\n';
        const bool isHeard = comesTrue([&] {
            m_unheard += m_process.readAllStandardOutput();
            return m_unheard.contains(line);
        });
        if (!isHeard)
            return testing::AssertionFailure() << "but: " << m_unheard.toStdString();
        m_unheard.remove(0, m_unheard.indexOf(line) + line.size());
        return testing::AssertionSuccess();
    }

private:
    static constexpr char program[] = R"(
import time
from gi.repository import Gio, GLib

accessible, registry = 'org.a11y.atspi.Accessible', 'org.a11y.atspi.Registry'
notification = 101 # among the roles

def call(bus, service, path, interface, method, arguments=None):
    return bus.call_sync(service, path, interface, method, arguments, None, 0, -1, None).unpack()[0]

def told(bus, program, path, interface, signal, arguments):
    state, isOn = arguments.unpack()[:2]
    try:
        if isOn and (state == 'focused' or state == 'showing'
                     and call(bus, program, path, accessible, 'GetRole') == notification):
            print(call(bus, program, path, 'org.freedesktop.DBus.Properties', 'Get',
                       GLib.Variant('(ss)', (accessible, 'Name'))), flush=True)
    except GLib.Error:
        pass # gone by now, and nobody hears of it

session = Gio.bus_get_sync(Gio.BusType.SESSION)
address = call(session, 'org.a11y.Bus', '/org/a11y/bus', 'org.a11y.Bus', 'GetAddress')
bus = Gio.DBusConnection.new_for_address_sync(
    address, Gio.DBusConnectionFlags.AUTHENTICATION_CLIENT | Gio.DBusConnectionFlags.MESSAGE_BUS_CONNECTION)
while not call(bus, registry, '/org/a11y/atspi/accessible/root', accessible, 'GetChildren'):
    time.sleep(0.01) # it also takes a real one a moment to start
bus.signal_subscribe(None, 'org.a11y.atspi.Event.Object', 'StateChanged', None, None, 0, told)
bus.call_sync(registry, '/org/a11y/atspi/registry', registry, 'RegisterEvent',
              GLib.Variant('(sass)', ('Object:StateChanged:', [], '')), None, 0, -1, None)
print('ready', flush=True)
GLib.MainLoop().run()
)";

    QProcess m_process;
    QByteArray m_unheard;
};
