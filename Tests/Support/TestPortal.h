#pragma once

#include "Support/Programs.h"

// Stands in for the portal of a Wayland desktop, with its RemoteDesktop and GlobalShortcuts interfaces, and for the
// user who answers its question about the first. Like KDE it lists the global shortcuts as soon as a session wants
// them, and like GNOME only those that it has been asked for, where XDG_CURRENT_DESKTOP says so. Its programs hear of a
// key 50 ms late, as on GNOME 43, which asks the input method first. With a modifier they then read the clipboard.
// It also has KDE's list of all programs' keys.
class TestPortal {
public:
    enum class Answer { allow, refuse, cancel, none, crash }; // the first three as the portal numbers them

    explicit TestPortal(Answer answer, int version = 1)
    {
        using namespace Qt::StringLiterals;
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(u"/usr/bin/python3"_s,
            {u"-c"_s, QString::fromUtf8(program), QString::number(int(answer)), QString::number(version)});
        EXPECT_TRUE(comesTrue([this] { return calls().contains("ready"); }));
    }
    ~TestPortal()
    {
        m_process.kill();
        m_process.waitForFinished();
    }

    // Once it has been asked.
    void allow() { tell("allow\n"); }
    void refuse() { tell("refuse\n"); }
    void endSession() { tell("end\n"); } // as GNOME does when it locks the screen
    void restart() { tell("restart\n"); } // it forgets all sessions, but not what the user has allowed
    void restartDesktopsPart() { tell("restart-part\n"); } // likewise, and the portal itself doesn't tell
    // The keys of a global shortcut, by its identifier.
    void press(const QByteArray& shortcut) { tell(shortcut + '\n'); }
    // GNOME then repeats them, and doesn't tell that they are up where Alt goes up first.
    void hold(const QByteArray& shortcut) { tell("hold:" + shortcut + '\n'); }

    // What the user sets in KDE's list, as Qt numbers keys.
    void setKeys(const QByteArray& shortcut, const QList<int>& keys)
    {
        QByteArray line = "keys:" + shortcut;
        for (const int key : keys)
            line += ':' + QByteArray::number(key);
        tell(line + '\n');
    }

    // With their arguments, one a line.
    QByteArray calls()
    {
        m_calls += m_process.readAllStandardOutput();
        return m_calls;
    }

private:
    void tell(const QByteArray& line)
    {
        m_process.write(line);
        m_process.waitForBytesWritten();
    }

    static constexpr char program[] = R"(
import os, subprocess, sys
from gi.repository import Gio, GLib

answer, version = map(int, sys.argv[1:])
path = '/org/freedesktop/portal/desktop'
session = path + '/session/of/test'
description = '''<node><interface name='org.freedesktop.portal.RemoteDesktop'>
<property name='version' type='u' access='read'/>
<method name='CreateSession'><arg type='a{sv}'/><arg type='o' direction='out'/></method>
<method name='SelectDevices'><arg type='o'/><arg type='a{sv}'/><arg type='o' direction='out'/></method>
<method name='Start'><arg type='o'/><arg type='s'/><arg type='a{sv}'/><arg type='o' direction='out'/></method>
<method name='NotifyKeyboardKeycode'><arg type='o'/><arg type='a{sv}'/><arg type='i'/><arg type='u'/></method>
</interface><interface name='org.freedesktop.portal.GlobalShortcuts'>
<method name='CreateSession'><arg type='a{sv}'/><arg type='o' direction='out'/></method>
<method name='ListShortcuts'><arg type='o'/><arg type='a{sv}'/><arg type='o' direction='out'/></method>
<method name='BindShortcuts'><arg type='o'/><arg type='a(sa{sv})'/><arg type='s'/><arg type='a{sv}'/>
<arg type='o' direction='out'/></method>
</interface><interface name='org.freedesktop.host.portal.Registry'>
<method name='Register'><arg type='s'/><arg type='a{sv}'/></method>
</interface></node>'''
kdeDescription = '''<node><interface name='org.kde.KGlobalAccel'>
<method name='doRegister'><arg type='as'/></method>
<method name='action'><arg type='i'/><arg type='as' direction='out'/></method>
<method name='unregister'><arg type='s'/><arg type='s'/><arg type='b' direction='out'/></method>
<method name='shortcut'><arg type='as'/><arg type='ai' direction='out'/></method>
<method name='setShortcut'><arg type='as'/><arg type='ai'/><arg type='u'/><arg type='ai' direction='out'/></method>
</interface></node>'''
questionDescription = '''<node><interface name='org.freedesktop.portal.Request'><method name='Close'/></interface></node>'''
results = {
    'CreateSession': {'session_handle': GLib.Variant('s', session)},
    'SelectDevices': {},
    'ListShortcuts': {'shortcuts': GLib.Variant('a(sa{sv})', [])},
    'BindShortcuts': {},
    'Start': {'devices': GLib.Variant('u', 1)},
}
if version >= 2:
    results['Start']['restore_token'] = GLib.Variant('s', 'remembered')
bus = Gio.bus_get_sync(Gio.BusType.SESSION)
isKde = 'KDE' in os.environ.get('XDG_CURRENT_DESKTOP', '')
question = None
isRestored = False
isOpen = False
clock = 0
registrations = {}
down = set()
keysOfKde = {}

def respond(request, method, response):
    value = GLib.Variant('(ua{sv})', (response, results[method]))
    bus.emit_signal(None, request, 'org.freedesktop.portal.Request', 'Response', value)

def requestOf(sender, arguments):
    return f"{path}/request/{sender[1:].replace('.', '_')}/{arguments.unpack()[-1]['handle_token']}"

def give(key):
    if down - {key}:
        subprocess.Popen(['xclip', '-selection', 'clipboard', '-out'], stdout=subprocess.DEVNULL)
    else:
        print(key, 'came without its modifier', flush=True)

def called(connection, sender, path, interface, method, arguments, invocation):
    global question, isRestored, isOpen
    if method == 'Close': # of a question
        bus.unregister_object(registrations.pop(path))
        print('question closed', flush=True)
        return invocation.return_value(None)
    if method == 'Start' and answer == 3 and not isRestored:
        question = requestOf(sender, arguments)
        register(questionDescription, question) # it may be closed at once
        Gio.bus_watch_name_on_connection(bus, sender, 0, None, lambda *_: print('question closed', flush=True))
    print(method, arguments.print_(False), flush=True)
    if method == 'CreateSession':
        isOpen = True
    if method == 'Register':
        return invocation.return_value(None)
    if not isOpen:
        return invocation.return_dbus_error('org.freedesktop.DBus.Error.AccessDenied', 'Invalid session')
    if method == 'NotifyKeyboardKeycode':
        key, isPressed = arguments.unpack()[2:]
        if key == 0:
            return invocation.return_dbus_error('org.freedesktop.portal.Error.Failed', 'No such key')
        if isPressed and down:
            GLib.timeout_add(50, give, key)
        (down.add if isPressed else down.discard)(key)
        return invocation.return_value(None)
    options = arguments.unpack()[-1]
    request = requestOf(sender, arguments)
    invocation.return_value(GLib.Variant('(o)', (request,)))
    if isKde and 'shortcuts' in options:
        results['ListShortcuts']['shortcuts'] = arguments.get_child_value(0).lookup_value('shortcuts', None)
    if method == 'BindShortcuts': # like GNOME 48, which gives the keys with a refusal
        results[method]['shortcuts'] = results['ListShortcuts']['shortcuts'] = arguments.get_child_value(1)
        return respond(request, method, 2)
    isRestored = isRestored or 'restore_token' in options
    if method != 'Start' or isRestored:
        respond(request, method, 0)
    elif answer == 4:
        os.abort()
    elif answer != 3:
        respond(request, method, answer)

def calledForKde(connection, sender, path, interface, method, arguments, invocation):
    name = arguments[0][1] if method in ('shortcut', 'setShortcut') else None
    if method == 'setShortcut' and arguments[2] == 0: # else it is the default
        keysOfKde.setdefault(name, arguments[1])
    answers = {'doRegister': None, 'action': ('(as)', ([],)), 'unregister': ('(b)', (False,))}
    answer = answers.get(method, ('(ai)', (keysOfKde.get(name, []),)))
    invocation.return_value(answer and GLib.Variant(*answer))

def register(description, at, called=called):
    for interface in Gio.DBusNodeInfo.new_for_xml(description).interfaces:
        registrations[at] = bus.register_object(at, interface, called, lambda *_: GLib.Variant('u', version), None)

def begin():
    return Gio.bus_own_name_on_connection(
        bus, 'org.freedesktop.portal.Desktop', 0, lambda *_: print('ready', flush=True), None)

def beginPart():
    return Gio.bus_own_name_on_connection(bus, 'org.freedesktop.impl.portal.desktop.test', 0, None, None)

def told(*_):
    global isOpen, name, part, clock
    for line in os.read(0, 4096).decode().split():
        if line in ('allow', 'refuse'):
            bus.unregister_object(registrations.pop(question))
            respond(question, 'Start', int(line == 'refuse'))
        elif line == 'end':
            bus.emit_signal(None, session, 'org.freedesktop.portal.Session', 'Closed', GLib.Variant('(a{sv})', ({},)))
        elif line == 'restart':
            isOpen = False
            Gio.bus_unown_name(name)
            name = begin()
        elif line == 'restart-part':
            isOpen = False
            Gio.bus_unown_name(part)
            part = beginPart()
        elif line.startswith('keys:'):
            _, shortcut, *keys = line.split(':')
            keysOfKde[shortcut] = list(map(int, keys))
            bus.emit_signal(None, path, 'org.freedesktop.portal.GlobalShortcuts', 'ShortcutsChanged',
                            GLib.Variant('(oa(sa{sv}))', (session, [])))
        else:
            held, _, shortcut = line.rpartition(':')
            repeats = [('Activated', 660), ('Activated', 40), ('Activated', 45)] # as the X server of tests does
            for signal, pause in [('Activated', 2000)] + (repeats if held else [('Deactivated', 100)]):
                clock += pause
                bus.emit_signal(None, path, 'org.freedesktop.portal.GlobalShortcuts', signal,
                                GLib.Variant('(osta{sv})', (session, shortcut, clock, {})))
    return True

register(description, path)
if isKde:
    register(kdeDescription, '/kglobalaccel', calledForKde)
    Gio.bus_own_name_on_connection(bus, 'org.kde.kglobalaccel', 0, None, None)
part = beginPart()
name = begin()
GLib.io_add_watch(sys.stdin, GLib.IO_IN, told)
GLib.MainLoop().run()
)";

    QProcess m_process;
    QByteArray m_calls;
};
