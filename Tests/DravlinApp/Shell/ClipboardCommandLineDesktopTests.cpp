#include "Clipboard/ClipboardStorage.h"
#include "Support/Programs.h"
#include "Support/RunningCompositor.h"
#include "Support/TestPortal.h"
#include "Support/Testing.h"

#include <QLineEdit>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

// What it prints, with the exit status behind its complaints where it fails.
QByteArray dravlin(const QStringList& arguments)
{
    const QString script = uR"("$DRAVLIN_PROGRAMS/Dravlin" "$@" 2>&1 || echo $?)"_s;
    return outputOf(u"sh"_s, QStringList{u"-c"_s, script, u"sh"_s} + arguments);
}

QByteArray pasted() { return outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-out"_s}); }

QString persist(const QString& text)
{
    ClipboardStorage history(ClipboardStoragePaths::applicationSupport(u"com.dravlin.app"_s));
    ClipboardCaptureEvent copied;
    copied.contents = {ClipboardTextContent{text, {}}};
    return history.persist(copied).insertedItemIDs.value(0);
}

}

TEST(ClipboardCommandLineDesktopTests, copiesWhatStaysWhenTheCommandHasEnded)
{
    const QString greeting = persist(u"Grüße"_s);
    const QString farewell = persist(u"Servus beinand"_s);
    EXPECT_EQ(
        dravlin({u"--clipboard-copy-back"_s, greeting}), "Clipboard item copied back: " + greeting.toUtf8() + '\n');
    EXPECT_EQ(pasted(), "Grüße");
    EXPECT_EQ(dravlin({u"--clipboard-copy-search"_s, u"serv"_s}),
        "Clipboard search match copied back: " + farewell.toUtf8() + '\n');
    EXPECT_EQ(pasted(), "Servus beinand");
    EXPECT_EQ(
        dravlin({u"--clipboard-copy-back"_s, u"gone"_s}), "Clipboard copy-back failed: itemNotFound(\"gone\")\n1\n");
    EXPECT_EQ(dravlin({u"--clipboard-copy-search"_s, u"gone"_s}), "No clipboard history match for query: gone\n1\n");
    EXPECT_EQ(pasted(), "Servus beinand");

    EXPECT_TRUE(dravlin({u"--clipboard-auto-paste"_s, greeting}).contains(" copied back, but auto-paste could not "))
        << "there is no window";
    QLineEdit window;
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    EXPECT_EQ(dravlin({u"--clipboard-auto-paste"_s, greeting}),
        "Clipboard item copied back and auto-pasted: " + greeting.toUtf8() + '\n');
    EXPECT_TRUE(comesTrue([&] { return window.text() == u"Grüße"_s; }));
}

// Under Wayland, no active window of X11's means a native one.
TEST(ClipboardCommandLineDesktopTests, saysWhetherANativeWindowGotIt)
{
    persist(u"zebra"_s);
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    const auto leaveWayland = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
    const auto isPasted = [] {
        const QByteArray report = dravlin({u"--clipboard-auto-paste-search"_s, u"zebra"_s});
        const bool isSuccess = report.contains(" copied back and auto-pasted: ");
        EXPECT_NE(isSuccess, report.contains(" copied back. Press Ctrl+V to paste it: ")) << report.toStdString();
        return isSuccess;
    };
    EXPECT_FALSE(isPasted()) << "there is no portal";
    for (const auto answer : {TestPortal::Answer::refuse, TestPortal::Answer::cancel, TestPortal::Answer::crash}) {
        TestPortal portal(answer);
        EXPECT_FALSE(isPasted());
        EXPECT_FALSE(portal.calls().contains("NotifyKeyboardKeycode"));
    }

    TestPortal portal(TestPortal::Answer::allow, 2);
    EXPECT_TRUE(isPasted());
    EXPECT_FALSE(portal.calls().contains("remembered"));
    EXPECT_TRUE(isPasted());
    EXPECT_TRUE(portal.calls().contains("'restore_token': <'remembered'>"));
}

TEST(ClipboardCommandLineDesktopTests, copiesForNativeProgramsOfAWaylandDesktop)
{
    const RunningCompositor compositor;
    dravlin({u"--clipboard-copy-back"_s, persist(u"Habe die Ehre"_s)});
    EXPECT_EQ(outputOf(u"wl-paste"_s, {u"--no-newline"_s}), "Habe die Ehre");
}

TEST(ClipboardCommandLineDesktopTests, listsExcludedApplications)
{
    for (const QString& application : {u"org.b"_s, u" Org.A.desktop"_s, u"org.c"_s})
        dravlin({u"--clipboard-exclude-app"_s, application});
    dravlin({u"--clipboard-include-app"_s, u"ORG.C"_s});
    EXPECT_EQ(dravlin({u"--clipboard-list-excluded-apps"_s}), "org.a\norg.b\n");

    EXPECT_EQ(dravlin({u"--clipboard-exclude-app"_s, u"chess"_s}),
        "No installed application has the identifier \"chess\". Did you mean example.dravlin.Chess?\n");

    EXPECT_EQ(dravlin({u"--clipboard-exclude-app"_s, u" "_s}), "Which application? Give its identifier.\n1\n");

    qputenv("WAYLAND_DISPLAY", "wayland-0");
    EXPECT_EQ(dravlin({u"--clipboard-exclude-app"_s, u"example.dravlin.Chess"_s}),
        "Programs that run natively on Wayland don't tell their names: their copies are still recorded.\n");
    qunsetenv("WAYLAND_DISPLAY");
}
