#include "Desktop/WindowFrames.h"

#include "Desktop/Displays.h"
#include "Support/Companion.h"
#include "Support/Programs.h"
#include "Support/Testing.h"
#include "Support/WindowProperties.h"

#include <QGuiApplication>
#include <QRasterWindow>

using namespace Qt::StringLiterals;

namespace {

// With a plain background, since what it shows doesn't matter here.
class TestWindow : public QRasterWindow {
public:
    explicit TestWindow(const QRect& geometry = {200, 150, 400, 300}) { setGeometry(geometry); }

    ApplicationWindow shown()
    {
        show();
        ApplicationWindow window{quint32(winId()), QCoreApplication::applicationPid(), {}, {}};
        EXPECT_TRUE(comesTrue([&] { return isExposed() && ApplicationWindows::isActive(window); }));
        return window;
    }
};

std::optional<WindowPlace> moved(
    const ApplicationWindow& window, const WindowPlace& place, WindowFrames::Aim aim = WindowFrames::Aim::frame)
{
    return whileEventsRun([&] { return WindowFrames::move(window, place, aim); });
}

testing::AssertionResult comesTo(const ApplicationWindow& window, const WindowRect& frame)
{
    if (comesTrue([&] { return WindowFrames::frame(window) == frame; }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it is at "
                                       << testing::PrintToString(WindowFrames::frame(window).value_or(WindowRect()));
}

}

TEST(WindowFramesDesktopTests, moveAWindowExactlyThere)
{
    const WindowRect leftHalf{0, 0, 640, 800};
    const WindowRect onTheRight{1500, 100, 500, 400};
    void (*const preparations[])(TestWindow&) = {
        [](TestWindow& window) { window.showMaximized(); },
        [](TestWindow& window) { window.showFullScreen(); },
        [](TestWindow& window) {
            setNumbers(window.winId(), "_GTK_FRAME_EXTENTS", {26, 26, 23, 29});
        },
    };
    for (const auto prepare : preparations) {
        TestWindow window;
        const ApplicationWindow target = window.shown();
        const auto before = WindowFrames::frame(target);
        prepare(window);
        ASSERT_TRUE(comesTrue([&] { return WindowFrames::frame(target) != before; }));
        for (const WindowRect& frame : {leftHalf, onTheRight, onTheRight}) {
            EXPECT_TRUE(moved(target, {frame}));
            EXPECT_TRUE(comesTo(target, frame));
        }
    }
}

TEST(WindowFramesDesktopTests, respectTheSizesThatAWindowAllows)
{
    TestWindow window;
    window.setMinimumSize({700, 200});
    window.setBaseSize({0, 0});
    window.setSizeIncrement({1, 40});
    const ApplicationWindow target = window.shown();
    for (int time = 0; time < 2; ++time) { // the second time it is there already
        EXPECT_TRUE(moved(target, {{0, 0, 640, 800}}));
        EXPECT_TRUE(comesTrue([&] { return window.size() == QSize(700, 760); }));
    }

    TestWindow fixed;
    fixed.setMinimumSize({300, 200});
    fixed.setMaximumSize({300, 200});
    const ApplicationWindow fixedTarget = fixed.shown();
    const auto before = WindowFrames::frame(fixedTarget);
    EXPECT_FALSE(moved(fixedTarget, {{0, 0, 640, 800}}));
    EXPECT_EQ(WindowFrames::frame(fixedTarget), before);
    EXPECT_TRUE(moved(fixedTarget, {{1300, 0, 200, 150}}, WindowFrames::Aim::display));
    EXPECT_TRUE(comesTo(fixedTarget, {1300, 0, before->width, before->height}));
}

TEST(WindowFramesDesktopTests, leaveNoWindowOutOfSight)
{
    TestWindow window;
    window.setMinimumSize({700, 200});
    const ApplicationWindow target = window.shown();
    const QRect left(0, 0, 1280, 800), right(1280, 0, 1024, 768);
    const std::pair<WindowRect, QRect> cases[] = {
        {{640, 0, 640, 800}, left}, // larger than wanted
        {{1792, 384, 512, 384}, right}, {{2304, 500, 720, 400}, left}, // on a display that has gone
    };
    for (const auto& [wanted, display] : cases) {
        EXPECT_TRUE(moved(target, {wanted}));
        EXPECT_TRUE(comesTrue([&, room = display] { return room.contains(window.frameGeometry()); })) << wanted.x;
    }
    window.showMinimized();
    ASSERT_TRUE(comesTrue([&] { return !ApplicationWindows::isOnScreen(target); }));
    EXPECT_TRUE(moved(target, {{0, 0, 700, 400}}));
    EXPECT_TRUE(ApplicationWindows::isOnScreen(target));
}

TEST(WindowFramesDesktopTests, giveThePlaceBefore)
{
    for (const auto fill : {&QWindow::showMaximized, &QWindow::showFullScreen}) {
        TestWindow window;
        window.setFramePosition({200, 150}); // else openbox would bring it back a little higher each time
        const ApplicationWindow target = window.shown();
        const WindowRect normal{100, 100, 500, 400};
        EXPECT_TRUE(moved(target, {normal}));
        (window.*fill)();
        ASSERT_TRUE(comesTrue([&] { return WindowFrames::frame(target)->width == 1280; }));
        const auto filled = WindowFrames::frame(target);
        for (int time = 0; time < 2; ++time) {
            const auto before = moved(target, {{1280, 0, 500, 400}});
            ASSERT_TRUE(before);
            EXPECT_EQ(before->frame, normal);
            EXPECT_TRUE(moved(target, *before));
            EXPECT_TRUE(comesTo(target, filled.value()));
        }
    }
}

TEST(WindowFramesDesktopTests, knowAWindowThatHasGone)
{
    TestWindow window;
    const ApplicationWindow target = window.shown();
    ApplicationWindow formerOwner = target;
    formerOwner.processID = 1; // its number has gone to another program
    EXPECT_EQ(WindowFrames::frame(formerOwner), std::nullopt);
    window.hide();
    EXPECT_TRUE(comesTrue([&] { return !WindowFrames::frame(target); }));
    EXPECT_FALSE(moved(target, {{0, 0, 640, 800}}));
}

TEST(WindowFramesDesktopTests, leaveRoomForPanelsOnTheirOwnDisplay)
{
    const auto frames = [] {
        QList<WindowRect> visible;
        for (const WindowDisplayGeometry& display : Displays::all())
            visible.append(display.visibleFrame);
        return visible;
    };
    const WindowRect left{0, 0, 1280, 800}, right{1280, 0, 1024, 768};
    EXPECT_EQ(frames(), (QList{left, right}));
    X11::Connection connection;
    const QList<quint32> usual = connection.numbers(connection.root(), "_NET_WORKAREA");

    struct Case {
        QRect panel;
        QList<quint32> strip;
        QList<WindowRect> free;
    };
    const Case cases[] = {
        {{1280, 728, 1024, 40}, {0, 0, 0, 72, 0, 0, 0, 0, 0, 0, 1280, 2303}, {left, {1280, 0, 1024, 728}}},
        {{0, 0, 1280, 30}, {0, 0, 30, 0, 0, 0, 0, 0, 0, 1279, 0, 0}, {{0, 30, 1280, 770}, right}},
        {{1280, 0, 50, 768}, {1330, 0, 0, 0, 0, 767, 0, 0, 0, 0, 0, 0}, {left, {1330, 0, 974, 768}}},
        {{1230, 0, 50, 800}, {0, 1074, 0, 0, 0, 0, 0, 799, 0, 0, 0, 0}, {{0, 0, 1230, 800}, right}},
    };
    for (const Case& sample : cases) {
        TestWindow panel(sample.panel);
        setNumbers(panel.winId(), "_NET_WM_STRUT_PARTIAL", sample.strip);
        panel.shown();
        EXPECT_EQ(frames(), sample.free);
    }
    EXPECT_EQ(Displays::all().value(0).name, u"L"_s);

    qputenv("WAYLAND_DISPLAY", "wayland-0"); // whose panels are no windows of X11
    const std::pair<QList<quint32>, QList<WindowRect>> told[] = {
        {{0, 0, 2304, 756}, {{0, 0, 1280, 756}, {1280, 0, 1024, 756}}},
        {{0, 0, 640, 356}, {left, right}}, // from before a change of scale
    };
    for (const auto& [area, free] : told) {
        // The window manager may still tell of the last panel.
        EXPECT_TRUE(comesTrue([&] {
            setNumbers(connection.root(), "_NET_WORKAREA", area);
            return frames() == free;
        }));
    }
    qunsetenv("WAYLAND_DISPLAY");
    setNumbers(connection.root(), "_NET_WORKAREA", usual);
}

// On Wayland, where they are no windows of X11.
TEST(WindowFramesDesktopTests, leaveRoomForThePanelsOfPlasma)
{
    const QString name = u"org.kde.plasmashell"_s, path = u"/StrutManager"_s;
    const QString interface = u"org.kde.PlasmaShell.StrutManager"_s;
    const Companion plasma(u"/usr/bin/python3"_s, {u"-m"_s, u"dbusmock"_s, name, path, interface});
    const auto visibleFrames = [&](const QString& answer) {
        EXPECT_TRUE(comesTrue([&] {
            return !outputOf(u"gdbus"_s,
                {u"call"_s, u"--session"_s, u"--dest"_s, name, u"--object-path"_s, path, u"--method"_s,
                    u"org.freedesktop.DBus.Mock.AddMethod"_s, interface, u"availableScreenRect"_s, u"s"_s, u"(iiii)"_s,
                    "ret = "_L1 + answer})
                        .isEmpty();
        }));
        qputenv("WAYLAND_DISPLAY", "wayland-0");
        const QList<WindowDisplayGeometry> displays = Displays::all();
        qunsetenv("WAYLAND_DISPLAY");
        return std::pair(displays.value(0).visibleFrame, displays.value(1).visibleFrame);
    };
    const WindowRect left{0, 0, 1280, 800}, right{1280, 0, 1024, 768};
    EXPECT_EQ(visibleFrames(u"(0, 0, 1280, 756) if args[0] == 'L' else (1280, 0, 1024, 768)"_s),
        std::pair(WindowRect{0, 0, 1280, 756}, right));
    EXPECT_EQ(visibleFrames(u"(0, 0, 640, 378)"_s), std::pair(left, right)) << "of another display, or another scale";
}
