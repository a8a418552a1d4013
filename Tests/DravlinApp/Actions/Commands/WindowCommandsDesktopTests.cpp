#include "DravlinApp/Shell/RunningDravlin.h"
#include "Support/WindowProperties.h"

using namespace Qt::StringLiterals;

void PrintTo(const QRect& rect, std::ostream* out)
{
    *out << rect.x() << ' ' << rect.y() << ' ' << rect.width() << ' ' << rect.height();
}

namespace {

testing::AssertionResult comesTo(const QWidget& window, const QRect& frame)
{
    if (comesTrue([&] { return window.frameGeometry() == frame; }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it is at " << testing::PrintToString(window.frameGeometry());
}

const QRect leftHalf(0, 0, 640, 800);

class WindowCommandsDesktopTests : public RunningDravlin { };

}

TEST_F(WindowCommandsDesktopTests, moveTheWindowThatTheUserCameFrom)
{
    QWidget panel; // at the foot of the right display
    panel.setGeometry(1280, 728, 1024, 40);
    setNumbers(panel.winId(), "_NET_WM_STRUT_PARTIAL", {0, 0, 0, 72, 0, 0, 0, 0, 0, 0, 1280, 2303});
    panel.setAttribute(Qt::WA_ShowWithoutActivating);
    panel.show();
    m_field.activateWindow();

    start();
    const std::pair<QString, QRect> cases[] = {
        {u"left half"_s, leftHalf},
        {u"next display"_s, {1280, 0, 512, 728}},
        {u"undo last window"_s, leftHalf},
        {u"window: bottom half"_s, {0, 400, 1280, 400}},
    };
    for (const auto& [typed, frame] : cases) {
        run(typed);
        EXPECT_TRUE(comesTo(m_field, frame)) << typed.toStdString();
    }
}

TEST_F(WindowCommandsDesktopTests, saveALayoutAndFindIt)
{
    start();
    run(u"right third"_s);
    const QRect rightThird = m_field.frameGeometry();

    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    xdotool({u"type"_s, u"save current window"_s});
    const QByteArray panel = xdotool({u"getactivewindow"_s});
    press(u"Return"_s);
    ASSERT_TRUE(comesTrue([&] { return activeTitle() == "Save Current Window Layout"; }));
    xdotool({u"type"_s, u"Reading corner"_s});
    press(u"Return"_s);
    ASSERT_TRUE(comesTrue([&] { return xdotool({u"getactivewindow"_s}) == panel; }));
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());

    run(u"left half"_s);
    ASSERT_TRUE(comesTo(m_field, leftHalf));
    quit(); // which waits until it is saved
    start();
    run(u"reading"_s);
    EXPECT_TRUE(comesTo(m_field, rightThird));
}
