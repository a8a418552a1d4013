#include "Pasteboard/WaylandPasteboard.h"

#include "Clipboard/ClipboardCapturePolicy.h"
#include "Support/ClipboardOwner.h"
#include "Support/Programs.h"
#include "Support/RunningCompositor.h"
#include "Support/RunningPlasma.h"
#include "Support/SleepingPasteboard.h"
#include "Support/Testing.h"
#include "Wayland/DataControl.h"

#include <QElapsedTimer>

#include <csignal>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 anySize = 64 * 1024 * 1024;
const QString plainText = u"public.utf8-plain-text"_s;

void copy(Pasteboard& pasteboard, const QString& program, const QStringList& arguments, const QByteArray& data)
{
    const qint64 before = pasteboard.changeCount();
    outputOf(program, arguments, data);
    ASSERT_TRUE(comesTrue([&] { return pasteboard.changeCount() == before + 1; }));
}

void copyNatively(Pasteboard& pasteboard, const QByteArray& data, const QString& type = u"text/plain"_s)
{
    copy(pasteboard, u"wl-copy"_s, {u"--type"_s, type}, data);
}

QByteArray pasteNatively(const QString& type)
{
    return outputOf(u"wl-paste"_s, {u"--no-newline"_s, u"--type"_s, type});
}

std::optional<QByteArray> text(Pasteboard& pasteboard) { return pasteboard.contents()->data(0, plainText, anySize); }

}

TEST(WaylandPasteboardDesktopTests, showsWhatNativeProgramsCopy)
{
    const RunningCompositor compositor;
    WaylandPasteboard pasteboard;
    EXPECT_TRUE(pasteboard.contents()->itemTypes().isEmpty());
    copyNatively(pasteboard, "Grüße");
    EXPECT_TRUE(pasteboard.typeNames().contains(plainText));
    EXPECT_EQ(text(pasteboard), "Grüße");
    copyNatively(pasteboard, "file:///tmp/a%20b\r\nfile:///tmp/c\r\n", u"text/uri-list"_s);
    EXPECT_EQ(pasteboard.contents()->data(1, u"public.file-url"_s, anySize), "file:///tmp/c");

    const QByteArray picture(5'000'000, 'p');
    copyNatively(pasteboard, picture, u"image/png"_s);
    const auto contents = pasteboard.contents();
    EXPECT_EQ(
        errorOf<DesktopError>([&] { contents->data(0, u"public.png"_s, picture.size() - 1); }), DesktopError::tooLarge);
    EXPECT_TRUE(contents->data(0, u"public.png"_s, picture.size()) == picture);
}

TEST(WaylandPasteboardDesktopTests, wakesWhoeverWaitsForACopy)
{
    RunningCompositor compositor;
    WaylandPasteboard pasteboard;
    expectSleepUntil(pasteboard, [&](auto&) { copyNatively(pasteboard, "next"); });
    expectSleepUntil(pasteboard, [](std::stop_source& stop) { stop.request_stop(); });
    expectSleepUntil(pasteboard, [&](auto&) { compositor.end(); });
}

TEST(WaylandPasteboardDesktopTests, endsWithTheConnectionWhenTheCompositorComplains)
{
    const RunningCompositor compositor;
    WaylandPasteboard pasteboard;
    expectSleepUntil(pasteboard, [](auto&) { outputOf(u"wl-copy"_s, {u"--type"_s, u"a mistake"_s}, "text"); });
}

TEST(WaylandPasteboardDesktopTests, givesNativeProgramsWhatItWrites)
{
    const RunningCompositor compositor;
    WaylandPasteboard pasteboard;
    const QByteArray picture(5'000'000, 'p');
    const qint64 before = pasteboard.changeCount();
    pasteboard.write({{plainText, "first"}});
    pasteboard.write({{plainText, "Grüße"}, {u"public.png"_s, picture}});
    EXPECT_EQ(pasteboard.changeCount(), before + 2);
    EXPECT_EQ(pasteNatively(u"text/plain;charset=utf-8"_s), "Grüße");
    EXPECT_TRUE(pasteNatively(u"image/png"_s) == picture);
    EXPECT_EQ(text(pasteboard), "Grüße");

    auto replaced = std::async(std::launch::async, [&] { pasteboard.waitUntilReplaced(); });
    EXPECT_EQ(replaced.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout);
    copyNatively(pasteboard, "theirs");
    EXPECT_TRUE(comesTrue([&] { return replaced.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));
}

TEST(WaylandPasteboardDesktopTests, knowsWhatComesThroughXWayland)
{
    const RunningCompositor compositor;
    WaylandPasteboard pasteboard;
    const auto isConcealed = [&] {
        return pasteboard.typeNames().contains(ClipboardSensitiveSourcePolicy::concealedType);
    };
    copyNatively(pasteboard, "native");
    EXPECT_TRUE(pasteboard.passedX11By());
    EXPECT_FALSE(isConcealed());

    const ClipboardOwner passwordManager({{"x-kde-passwordManagerHint", "secret"}, {"UTF8_STRING", "hunter2"}});
    copyNatively(pasteboard, "hunter2"); // as some compositors hand it on
    EXPECT_FALSE(pasteboard.passedX11By());
    EXPECT_TRUE(isConcealed());

    copyNatively(pasteboard, "native");
    EXPECT_TRUE(pasteboard.passedX11By());
    EXPECT_FALSE(isConcealed());
}

TEST(WaylandPasteboardDesktopTests, marksWhatPasswordManagersCopy)
{
    for (const QString& interface : {u"zwlr_data_control_manager_v1"_s, u"ext_data_control_manager_v1"_s}) {
        const RunningCompositor compositor(interface);
        WaylandPasteboard pasteboard;
        Wayland::DataControl passwordManager;
        const qint64 before = pasteboard.changeCount();
        passwordManager.offer({{"x-kde-passwordManagerHint", "secret"}, {"text/plain", "hunter2"}});
        ASSERT_TRUE(comesTrue([&] { return pasteboard.changeCount() == before + 1; }));
        EXPECT_EQ(pasteboard.typeNames(),
            (QSet{plainText, u"x-kde-passwordManagerHint"_s, ClipboardSensitiveSourcePolicy::concealedType}));
        passwordManager.offer({{"x-kde-passwordManagerHint", ""}, {"text/plain", "hunter2"}});
        ASSERT_TRUE(comesTrue([&] { return pasteboard.changeCount() == before + 2; }));
        EXPECT_TRUE(pasteboard.typeNames().contains(ClipboardSensitiveSourcePolicy::concealedType));
    }
}

TEST(WaylandPasteboardDesktopTests, knowsWhatPlasmaRestoresAsItStarts)
{
    using Formats = Wayland::DataControl::Formats;
    const Formats copy{{"text/plain", "words"}, {"for the mouse, too", {}}};
    Formats marked = copy;
    marked.insert("application/x-kde-onlyReplaceEmpty", {});
    const auto afterNothing = [](Formats formats) {
        formats.insert("after nothing", {});
        return formats;
    };
    for (const QList<Formats>& atOnce : {QList{copy, afterNothing(marked)}, {marked, afterNothing(copy)}, {copy}}) {
        const RunningCompositor compositor;
        const RunningPlasma plasma;
        WaylandPasteboard pasteboard;
        qint64 count = pasteboard.changeCount();
        Wayland::DataControl program;
        const auto isRestored = [&](const QList<Formats>& offers) {
            for (const Formats& formats : offers) {
                program.offer(formats);
                count += formats.contains("after nothing") ? 2 : 1;
            }
            EXPECT_TRUE(comesTrue([&] { return pasteboard.changeCount() == count; }));
            return pasteboard.typeNames().contains(ClipboardSensitiveSourcePolicy::autoGeneratedType);
        };
        const bool isByUser = atOnce.size() == 1;
        EXPECT_EQ(isRestored(atOnce), !isByUser);
        if (isByUser)
            EXPECT_TRUE(isRestored({copy})) << "in place of what the user was quick to copy";
        else
            EXPECT_TRUE(comesTrue([&] { return !isRestored({copy}); })) << "copied a moment later";
    }
}

TEST(WaylandPasteboardDesktopTests, takesNoCopyOfTheUserForWhatPlasmaHasRestoredBefore)
{
    const RunningCompositor compositor;
    const RunningPlasma plasma;
    Wayland::DataControl program;
    program.offer({{"text/plain", "words"}, {"application/x-kde-onlyReplaceEmpty", {}}});
    WaylandPasteboard pasteboard;
    const qint64 before = pasteboard.changeCount();
    std::this_thread::sleep_for(std::chrono::milliseconds(300)); // as long as Plasma may offer it once more
    program.offer({{"text/plain", "selected"}, {"for the mouse, too", {}}});
    ASSERT_TRUE(comesTrue([&] { return pasteboard.changeCount() == before + 1; }));
    EXPECT_FALSE(pasteboard.typeNames().contains(ClipboardSensitiveSourcePolicy::autoGeneratedType));
}

TEST(WaylandPasteboardDesktopTests, losesLittleTimeOnOwnersThatHangOrEnd)
{
    const RunningCompositor compositor;
    WaylandPasteboard pasteboard;
    for (const int signal : {SIGSTOP, SIGKILL}) {
        const qint64 before = pasteboard.changeCount();
        QProcess owner;
        owner.start(u"wl-copy"_s, {u"--foreground"_s, u"never sent"_s});
        ASSERT_TRUE(comesTrue([&] { return pasteboard.changeCount() == before + 1; }));
        const auto contents = pasteboard.contents();
        ::kill(pid_t(owner.processId()), signal);
        QElapsedTimer timer;
        timer.start();
        EXPECT_EQ(errorOf<DesktopError>([&] { contents->data(0, plainText, anySize); }), DesktopError::noAnswer);
        EXPECT_EQ(contents->data(0, plainText, anySize), std::nullopt); // it isn't asked again
        EXPECT_LT(timer.elapsed(), 10'000);
        owner.kill();
        owner.waitForFinished();
        ASSERT_TRUE(comesTrue([&] { return pasteboard.changeCount() == before + 2; }));
    }
}

TEST(WaylandPasteboardDesktopTests, goesOnThroughXWaylandWithoutDataControl)
{
    const QStringList toClipboard{u"-selection"_s, u"clipboard"_s};
    {
        const RunningCompositor compositor(u"none"_s);
        WaylandPasteboard pasteboard;
        copy(pasteboard, u"xclip"_s, toClipboard, "handed over");
        EXPECT_EQ(text(pasteboard), "handed over");
    }
    RunningCompositor compositor;
    WaylandPasteboard pasteboard;
    copyNatively(pasteboard, "native");
    const qint64 before = pasteboard.changeCount();
    compositor.end();
    EXPECT_TRUE(comesTrue([&] { return !errorOf<DesktopError>([&] { text(pasteboard); }); })); // it has noticed
    EXPECT_EQ(text(pasteboard), "handed over");
    EXPECT_EQ(pasteboard.changeCount(), before);
    copy(pasteboard, u"xclip"_s, toClipboard, "next");
    pasteboard.write({{plainText, "ours"}});
    EXPECT_EQ(outputOf(u"xclip"_s, toClipboard + QStringList{u"-out"_s}), "ours");
}
