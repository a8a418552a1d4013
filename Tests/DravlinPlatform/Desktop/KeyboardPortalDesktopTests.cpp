#include "Desktop/KeyboardPortal.h"

#include "Support/TestPortal.h"
#include "Support/Testing.h"

using namespace KeyboardPortal;

// One test alone, since the program that runs it asks once.
TEST(KeyboardPortalDesktopTests, asksOnceWhereThePortalRemembersNothing)
{
    const auto press = [](int last = 1) { return errorOf<DesktopError>([=] { KeyboardPortal::press({29, last}); }); };
    TestPortal portal(TestPortal::Answer::none);
    EXPECT_EQ(access(), Access::undecided);
    EXPECT_EQ(press(), DesktopError::refused);
    ASSERT_TRUE(comesTrue([&] { return portal.calls().contains("\nStart "); }));
    EXPECT_EQ(access(), Access::undecided);
    portal.allow();
    EXPECT_EQ(access(std::chrono::seconds(10)), Access::allowed);
    EXPECT_EQ(press(), std::nullopt);
    constexpr int noSuchKey = 0;
    EXPECT_EQ(press(noSuchKey), DesktopError::refused);
    EXPECT_TRUE(comesTrue([&] { return portal.calls().count(" 29, 0)") == 2; })) << "a key stays down";

    portal.endSession();
    EXPECT_TRUE(comesTrue([] { return access() == Access::refused; }));
    EXPECT_EQ(press(), DesktopError::refused);
    EXPECT_EQ(access(std::chrono::milliseconds(200)), Access::refused);
    EXPECT_EQ(portal.calls().count("\nStart "), 1);
}
