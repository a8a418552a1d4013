#include "Recording/SystemClipboardCapturePolicySource.h"

#include "Desktop/ApplicationWindows.h"
#include "DravlinApp/SandboxedProgram.h"
#include "Support/Programs.h"
#include "Support/Testing.h"
#include "Support/WindowProperties.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace {

// Another program, with windows that show nothing.
class WindowedProgram {
public:
    // The window is the active one afterwards.
    xcb_window_t open(const QByteArray& windowClass, xcb_window_t belongsTo = XCB_WINDOW_NONE)
    {
        const xcb_window_t window = xcb_generate_id(m_connection);
        xcb_create_window(m_connection, XCB_COPY_FROM_PARENT, window, m_connection.root(), 0, 0, 100, 100, 0,
            XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
        const QByteArray names = windowClass + '\0' + windowClass + '\0';
        xcb_change_property(m_connection, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8,
            quint32(names.size()), names.constData());
        if (belongsTo != XCB_WINDOW_NONE)
            xcb_change_property(m_connection, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW,
                32, 1, &belongsTo);
        xcb_map_window(m_connection, window);
        xcb_flush(m_connection);
        EXPECT_TRUE(comesTrue([&] {
            ApplicationWindows::activate({window, 0, {}, {}});
            return ApplicationWindows::isActive({window, 0, {}, {}});
        }));
        return window;
    }
    xcb_window_t hiddenWindow() { return m_connection.createHiddenWindow(0); }

    // It never tells what it has, which is all the same for where that comes from.
    void copy()
    {
        const xcb_window_t owner = hiddenWindow();
        xcb_set_selection_owner(m_connection, owner, m_connection.atom("CLIPBOARD"), XCB_CURRENT_TIME);
        EXPECT_EQ(m_connection.selectionOwner("CLIPBOARD"), owner);
    }

private:
    X11::Connection m_connection;
};

class SystemClipboardCapturePolicySourceDesktopTests : public testing::Test {
protected:
    SystemClipboardCapturePolicySourceDesktopTests() { m_exclusions->setExcluded(u"vault"_s, true); }

    // The application that the copy is recorded for, or "excluded".
    QString source() const
    {
        const auto unmarked = Pasteboard::named(u"unmarked"_s);
        const auto decision =
            SystemClipboardCapturePolicySource(unmarked, m_exclusions).decision(unmarked->changeCount());
        const auto* allowed = std::get_if<ClipboardCaptureAllowed>(&decision);
        return allowed ? allowed->sourceApplication.value().bundleIdentifier.value() : u"excluded"_s;
    }

    WindowedProgram program;
    WindowedProgram other;

private:
    const std::shared_ptr<UserDefaultsClipboardExclusionStore> m_exclusions =
        std::make_shared<UserDefaultsClipboardExclusionStore>();
};

}

TEST_F(SystemClipboardCapturePolicySourceDesktopTests, asksWhoCopiedWhereverTheUserWentSince)
{
    program.open("vault");
    program.copy();
    other.open("letters");
    EXPECT_EQ(source(), u"excluded"_s);

    other.copy();
    other.open("sheets");
    EXPECT_EQ(source(), u"sheets"_s) << "the active one of its windows";
    program.open("vault");
    EXPECT_EQ(source(), u"sheets"_s) << "else the one that was used last";
}

TEST_F(SystemClipboardCapturePolicySourceDesktopTests, knowsWhatDravlinHasPastedIntoAnother)
{
    other.open("letters");
    Pasteboard::general()->write({{u"public.utf8-plain-text"_s, "Meeting at 09:23"}});
    EXPECT_EQ(source(), QCoreApplication::applicationName());
}

TEST_F(SystemClipboardCapturePolicySourceDesktopTests, takesTheActiveWindowForAProgramWithoutAny)
{
    other.copy();
    program.open("vault");
    EXPECT_EQ(source(), u"excluded"_s);
}

TEST_F(SystemClipboardCapturePolicySourceDesktopTests, countsADialogForTheWindowThatItBelongsTo)
{
    program.copy();
    program.open("question", program.open("dialog", program.open("vault")));
    EXPECT_EQ(source(), u"excluded"_s);

    other.copy();
    other.open("letters", other.hiddenWindow()); // as toolkits mark a dialog that stands alone
    EXPECT_EQ(source(), u"letters"_s);
}

// Such as Python, whose hidden desktop entry would fit every window of every program that it runs.
TEST_F(SystemClipboardCapturePolicySourceDesktopTests, takesNoApplicationForItsInterpreter)
{
    const auto install = [](const QString& identifier, const QByteArray& command, const QByteArray& more) {
        writeFile(QDir::homePath() + "/.local/share/applications/"_L1 + identifier + ".desktop"_L1,
            "[Desktop Entry]\nType=Application\nName=Any\nExec=" + command + '\n' + more);
    };
    const auto sourceOf = [this](const QByteArray& windowClass) {
        const xcb_window_t window = program.open(windowClass);
        setNumbers(window, "_NET_WM_PID", {quint32(QCoreApplication::applicationPid())});
        program.copy();
        return source();
    };
    const QByteArray interpreter = QFile::encodeName(QCoreApplication::applicationFilePath());
    install(u"interpreter"_s, interpreter, "Terminal=true\nNoDisplay=true\n");
    EXPECT_EQ(sourceOf("vault"), u"excluded"_s);
    EXPECT_EQ(sourceOf("letters"), u"letters"_s);

    install(u"org.example.Player"_s, interpreter, {}); // as its command line begins with the interpreter
    install(u"org.example.Environment"_s, "env", {});
    EXPECT_EQ(sourceOf("letters"), u"org.example.Player"_s);
    EXPECT_EQ(sourceOf("env"), u"org.example.Environment"_s);
    EXPECT_EQ(sourceOf("vault"), u"excluded"_s);
}

// Such as one of Flatpak's, which tells no process, or a number that counts in the sandbox alone.
TEST_F(SystemClipboardCapturePolicySourceDesktopTests, knowsAProgramInASandbox)
{
    writeFile(QDir::homePath() + "/.local/share/applications/org.example.Boxed.desktop"_L1,
        "[Desktop Entry]\nType=Application\nName=Boxed\nExec=true\n");
    other.open("letters");
    const SandboxedProgram boxed;
    if (!boxed.isRunning())
        GTEST_SKIP() << "This machine allows no sandbox";
    EXPECT_EQ(source(), u"org.example.Boxed"_s);
}
