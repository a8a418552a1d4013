#include "Recording/SystemClipboardCopyBackService.h"

#include "DravlinApp/OtherWindow.h"
#include "DravlinApp/SandboxedProgram.h"

#include <QDeadlineTimer>

#include <csignal>

using namespace Qt::StringLiterals;

namespace {

// Stands in for the desktop's, which needs a file system of its own. Its keys are "1", "2" and so on.
class DocumentPortal {
public:
    DocumentPortal()
    {
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(u"/usr/bin/python3"_s, {u"-c"_s, QString::fromUtf8(program)});
        EXPECT_TRUE(comesTrue([this] { return output().contains("ready"); }));
    }
    ~DocumentPortal()
    {
        m_process.kill();
        m_process.waitForFinished();
    }

    void hang() const { ::kill(pid_t(m_process.processId()), SIGSTOP); }
    QByteArray output() { return m_output += m_process.readAllStandardOutput(); }

private:
    static constexpr char program[] = R"(
import os
from gi.repository import Gio, GLib

description = '''<node><interface name='org.freedesktop.portal.FileTransfer'>
<method name='StartTransfer'><arg type='a{sv}'/><arg type='s' direction='out'/></method>
<method name='AddFiles'><arg type='s'/><arg type='ah'/><arg type='a{sv}'/></method>
<method name='StopTransfer'><arg type='s'/></method>
</interface></node>'''
keys = 0

def called(bus, sender, path, interface, method, arguments, invocation):
    global keys
    if method == 'StartTransfer':
        keys += 1
        return invocation.return_value(GLib.Variant('(s)', (str(keys),)))
    if method == 'AddFiles':
        file = invocation.get_message().get_unix_fd_list().get(0)
        print(arguments[0], os.readlink(f'/proc/self/fd/{file}'), flush=True)
    invocation.return_value(None)

def begin(bus, name):
    interface = Gio.DBusNodeInfo.new_for_xml(description).interfaces[0]
    bus.register_object('/org/freedesktop/portal/documents', interface, called, None, None)

def tell(bus, name):
    print('ready', flush=True)

Gio.bus_own_name(Gio.BusType.SESSION, 'org.freedesktop.portal.Documents', 0, begin, tell, None)
GLib.MainLoop().run()
)";

    QProcess m_process;
    QByteArray m_output;
};

}

// Others would ask the portal, too, and paste nothing where it fails.
TEST(SystemClipboardCopyBackServiceDesktopTests, givesAKeyOfTheFileOnlyToAProgramThatDoesNotSeeIt)
{
    OtherWindow window;
    const ApplicationWindow outside = window.opened();
    const SandboxedProgram boxed;
    if (!boxed.isRunning())
        GTEST_SKIP() << "This machine allows no sandbox";
    const ApplicationWindow inside = ApplicationWindows::active().value();
    const QString hidden = SandboxedProgram::hiddenFolder() + "/letter"_L1;
    const QString seen = QDir::homePath() + "/letter"_L1;
    writeFile(hidden, {});
    writeFile(seen, {});

    const auto clipboard = Pasteboard::general();
    const auto keyOf = [&](const QString& path, const ApplicationWindow& receiver) { // when it is pasted there
        const ClipboardCopyBackPayload file{u"id"_s, ClipboardCopyBackFileURL{*Address::parse("file://"_L1 + path)}};
        const SystemClipboardCopyBackService service(clipboard, receiver);
        if (!service.isThere(file, clipboard->changeCount()))
            service.write(file);
        return clipboard->contents()->data(0, fileKeyPasteboardType, 100).value_or("none");
    };
    EXPECT_EQ(keyOf(hidden, inside), "none") << "there is no portal";
    DocumentPortal portal;
    EXPECT_EQ(keyOf(hidden, inside), "1");
    EXPECT_TRUE(comesTrue([&] { return portal.output().contains("1 " + QFile::encodeName(hidden) + '\n'); }));
    EXPECT_EQ(keyOf(hidden, outside), "none");
    EXPECT_EQ(keyOf(hidden, inside), "2");
    EXPECT_EQ(keyOf(hidden, inside), "3") << "the portal may have started anew and forgotten the last one";
    EXPECT_EQ(keyOf(seen, inside), "none");

    portal.hang(); // which would keep the paste waiting for a call's usual 25 seconds
    const QDeadlineTimer patience(20'000);
    EXPECT_EQ(keyOf(hidden, inside), "none");
    EXPECT_FALSE(patience.hasExpired());
}
