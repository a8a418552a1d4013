#include "Clipboard/ClipboardStorage.h"
#include "Support/Programs.h"
#include "Support/RunningCompositor.h"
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

    QLineEdit window;
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    EXPECT_EQ(dravlin({u"--clipboard-auto-paste"_s, greeting}),
        "Clipboard item copied back and auto-pasted: " + greeting.toUtf8() + '\n');
    EXPECT_TRUE(comesTrue([&] { return window.text() == u"Grüße"_s; }));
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
}
