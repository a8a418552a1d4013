#include "Integrations/WindowManagementService.h"

#include "Desktop/WindowFrames.h"
#include "DravlinApp/OtherWindow.h"
#include "Support/Testing.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using Outcome = WindowManagementService::Outcome;
using enum Outcome::Kind;

void PrintTo(const Outcome& outcome, std::ostream* out)
{
    *out << int(outcome.kind) << ' ' << outcome.message.toStdString();
}

namespace {

const WindowLayoutSpec leftHalf = *BuiltinWindowLayouts::layout(u"window.left-half"_s);

class WindowManagementServiceDesktopTests : public testing::Test {
protected:
    Outcome apply(const std::optional<ApplicationWindow>& target, const WindowLayoutSpec& layout = leftHalf)
    {
        return whileEventsRun([&] { return m_service.apply(layout, target); });
    }
    Outcome undo()
    {
        return whileEventsRun([&] { return m_service.undoLastMove(); });
    }

    WindowManagementService m_service;
};

const Outcome nothingToUndo{failed, u"There is no window move to undo in this session."_s};

}

TEST_F(WindowManagementServiceDesktopTests, tellsWhyAWindowStays)
{
    OtherWindow resizable, fixed, closed, desktop;
    fixed.setFixedSize(300, 200);
    desktop.setAttribute(Qt::WA_X11NetWmWindowTypeDesktop);
    desktop.show();
    const ApplicationWindow fixedTarget = fixed.opened();
    const ApplicationWindow closedTarget = closed.opened();
    closed.close();
    const ApplicationWindow target = resizable.opened();
    WindowLayoutSpec invalid = leftHalf;
    invalid.normalizedRect.width = 2;

    EXPECT_EQ(apply(std::nullopt), Outcome{targetUnavailable});
    ApplicationWindow ours = target;
    ours.processID = QCoreApplication::applicationPid();
    EXPECT_EQ(apply(ours), Outcome{targetUnavailable});
    EXPECT_EQ(apply(closedTarget), Outcome{unsupportedWindow});
    EXPECT_EQ(apply(ApplicationWindow{.isNative = true}), Outcome{unsupportedWindow});
    EXPECT_EQ(apply(ApplicationWindow{quint32(desktop.winId()), 1}), Outcome{unsupportedWindow});
    EXPECT_EQ(apply(fixedTarget), (Outcome{failed, u"The target application did not allow this window move."_s}));
    EXPECT_EQ(
        apply(target, invalid), (Outcome{failed, u"Window layout could not be resolved for the current displays."_s}));
    EXPECT_EQ(m_service.moveToAdjacentDisplay(DisplayRole::main, target),
        (Outcome{failed, u"Unsupported display direction."_s}));
    EXPECT_EQ(undo(), nothingToUndo);
}

TEST_F(WindowManagementServiceDesktopTests, undoesItsMovesInTurn)
{
    OtherWindow first, second;
    first.setGeometry(200, 150, 400, 300);
    second.setGeometry(50, 50, 70, 50); // narrower than any window comes back
    const ApplicationWindow firstTarget = first.opened(), secondTarget = second.opened();
    const auto firstFrame = WindowFrames::frame(firstTarget);
    WindowRect secondFrame = WindowFrames::frame(secondTarget).value();
    EXPECT_EQ(apply(firstTarget), (Outcome{succeeded, u"Left Half"_s}));
    EXPECT_EQ(apply(secondTarget).kind, succeeded);

    const Outcome restored{succeeded, u"Restored previous window frame"_s};
    EXPECT_EQ(undo(), restored);
    secondFrame.width = 80;
    EXPECT_TRUE(comesTrue([&] { return WindowFrames::frame(secondTarget) == secondFrame; }));
    EXPECT_EQ(undo(), restored);
    EXPECT_TRUE(comesTrue([&] { return WindowFrames::frame(firstTarget) == firstFrame; }));
    EXPECT_EQ(undo(), nothingToUndo);

    EXPECT_EQ(apply(firstTarget).kind, succeeded);
    EXPECT_EQ(apply(secondTarget).kind, succeeded);
    second.close();
    for (int time = 0; time < 2; ++time) // it stays the newest
        EXPECT_EQ(undo(), (Outcome{failed, u"The previous window is no longer available or could not be restored."_s}));
}

TEST_F(WindowManagementServiceDesktopTests, capturesWhereAWindowIs)
{
    OtherWindow window;
    const ApplicationWindow target = window.opened();
    const WindowLayoutSpec lowerRight{{}, {}, {0.5, 0.5, 0.5, 0.5}, DisplayRole::next, {}, {}};
    ASSERT_EQ(apply(target, lowerRight).kind, succeeded);
    ASSERT_TRUE(comesTrue([&] { return window.frameGeometry() == QRect(1792, 384, 512, 384); }));

    const auto capture = [&](const QString& name) { return m_service.captureCurrentLayout(name, target); };
    EXPECT_EQ(std::get<Outcome>(capture(u" "_s)), (Outcome{failed, u"A layout name is required."_s}));
    const auto layout = std::get<SavedWindowLayout>(capture(u" Corner "_s));
    EXPECT_EQ(layout.name, u"Corner"_s);
    EXPECT_EQ(layout.normalizedRect, lowerRight.normalizedRect);
    EXPECT_EQ(layout.displayPreference, WindowDisplayPreference(IdentifiedDisplay{u"R"_s, u"R"_s}));
    EXPECT_EQ(layout.tags, (QStringList{u"window"_s, u"layout"_s}));
}

TEST_F(WindowManagementServiceDesktopTests, findsTheFrontWindowOfAnApplication)
{
    OtherWindow back("Editor"), front("Editor"), browser("Browser");
    const ApplicationWindow inBack = back.opened(), inFront = front.opened();
    browser.opened();
    EXPECT_EQ(ApplicationWindows::ofApplication(u"editor.desktop"_s), inFront);
    front.showMinimized();
    EXPECT_TRUE(comesTrue([&] { return ApplicationWindows::ofApplication(u"Editor"_s) == inBack; }));
    back.close();
    EXPECT_TRUE(comesTrue([&] { return ApplicationWindows::ofApplication(u"Editor"_s) == inFront; }));
    EXPECT_EQ(ApplicationWindows::ofApplication(u"Reader"_s), std::nullopt);
}
