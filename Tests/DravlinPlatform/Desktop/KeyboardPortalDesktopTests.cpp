#include "Desktop/KeyboardPortal.h"

#include "Desktop/ApplicationWindows.h"
#include "Support/TestPortal.h"
#include "Support/Testing.h"
#include "Support/WindowProperties.h"

#include <QRasterWindow>

#include <future>

using KeyboardPortal::isAllowed;

TEST(KeyboardPortalDesktopTests, asksUntilTheUserAgreesAndAnewOnceThatIsOver)
{
    const auto press = [](int last = 1) { return errorOf<DesktopError>([=] { KeyboardPortal::press({29, last}); }); };
    EXPECT_FALSE(isAllowed({})) << "there is no portal";

    TestPortal portal(TestPortal::Answer::none);
    std::atomic<int> questions = 0;
    const auto isAllowedAfter = [&](const std::function<void(std::stop_source&)>& answer) {
        std::stop_source stop;
        const int before = questions;
        auto allowed =
            std::async(std::launch::async, [&] { return isAllowed(stop.get_token(), [&] { ++questions; }); });
        EXPECT_TRUE(comesTrue([&] { return questions > before && portal.calls().count("\nStart ") == questions; }));
        answer(stop);
        return allowed.get();
    };
    const auto agree = [&](std::stop_source&) { portal.allow(); };

    EXPECT_FALSE(isAllowedAfter([](std::stop_source& stop) { stop.request_stop(); }));
    EXPECT_TRUE(comesTrue([&] { return portal.calls().contains("question closed"); })) << "it stays on the screen";
    EXPECT_FALSE(isAllowedAfter([&](std::stop_source&) { portal.refuse(); }));
    EXPECT_EQ(press(), DesktopError::refused);

    EXPECT_TRUE(isAllowedAfter(agree));
    EXPECT_TRUE(isAllowed({}));
    EXPECT_EQ(press(), std::nullopt);
    constexpr int noSuchKey = 0;
    EXPECT_EQ(press(noSuchKey), DesktopError::refused);
    EXPECT_TRUE(comesTrue([&] { return portal.calls().count(" 29, 0)") == 2; })) << "a key stays down";

    for (const auto end : {&TestPortal::endSession, &TestPortal::restart, &TestPortal::restartDesktopsPart}) {
        (portal.*end)();
        std::stop_source withoutQuestion;
        withoutQuestion.request_stop();
        EXPECT_TRUE(comesTrue([&] { return !isAllowed(withoutQuestion.get_token()); }));
        EXPECT_TRUE(isAllowedAfter(agree));
        EXPECT_EQ(press(), std::nullopt);
    }
}

// Window managers keep it from whoever has opened a window without a recent key, as GNOME 43 does when it asks again.
TEST(KeyboardPortalDesktopTests, givesTheQuestionTheKeyboard)
{
    QRasterWindow launcher;
    launcher.show();
    const quint32 asking = quint32(launcher.winId());
    ASSERT_TRUE(comesTrue([&] { return ApplicationWindows::isActive({.id = asking}); }));
    TestPortal portal(TestPortal::Answer::none);
    std::stop_source stop;
    const auto allowed = std::async(std::launch::async, [&] { return isAllowed(stop.get_token()); });
    EXPECT_TRUE(comesTrue([&] { return portal.calls().contains("x11:" + QByteArray::number(asking, 16)); }));

    X11::Connection desktop;
    const xcb_window_t question = xcb_generate_id(desktop);
    xcb_create_window(desktop, XCB_COPY_FROM_PARENT, question, desktop.root(), 0, 0, 100, 100, 0,
        XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
    xcb_flush(desktop);
    setNumbers(question, "WM_TRANSIENT_FOR", {asking});
    setNumbers(question, "_NET_WM_USER_TIME", {0});
    xcb_map_window(desktop, question);
    xcb_flush(desktop);
    EXPECT_TRUE(comesTrue([&] { return ApplicationWindows::isActive({.id = question}); }));
    stop.request_stop();
}
