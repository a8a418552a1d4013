#include "Desktop/GlobalHotKeys.h"

#include "Support/Programs.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

void type(const QStringList& arguments) { outputOf(u"xdotool"_s, arguments); }

}

TEST(GlobalHotKeysDesktopTests, countsEachPressOnce)
{
    GlobalHotKeys hotKeys;
    int pressed = 0;
    hotKeys.add(u"⌥⇧,"_s, [&] { ++pressed; });

    type({u"key"_s, u"alt+shift+comma"_s});
    EXPECT_TRUE(comesTrue([&] { return pressed == 1; }));
    type({u"key"_s, u"alt+comma"_s, u"shift+comma"_s, u"Num_Lock"_s, u"Caps_Lock"_s});
    type({u"key"_s, u"alt+shift+comma"_s}); // the locks don't matter
    EXPECT_TRUE(comesTrue([&] { return pressed == 2; }));
    type({u"key"_s, u"Num_Lock"_s, u"Caps_Lock"_s});

    type({u"keydown"_s, u"alt"_s, u"keydown"_s, u"shift"_s, u"keydown"_s, u"comma"_s, u"sleep"_s, u"1"_s}); // repeats
    type({u"keyup"_s, u"comma"_s, u"keyup"_s, u"shift"_s, u"keyup"_s, u"alt"_s});
    EXPECT_TRUE(comesTrue([&] { return pressed == 3; }));
}

TEST(GlobalHotKeysDesktopTests, tellsWhichKeysAreTaken)
{
    GlobalHotKeys other;
    other.add(u"⌥ Space"_s, [] {});
    GlobalHotKeys hotKeys;
    EXPECT_EQ(errorOf<HotKeyError>([&] { hotKeys.add(u"⌥ Space"_s, [] {}); }), HotKeyError::heldByAnotherProgram);
    EXPECT_EQ(errorOf<HotKeyError>([&] { hotKeys.add(u"⌥⌫"_s, [] {}); }), HotKeyError::noSuchKey);
    bool isPressed = false;
    hotKeys.add(u"⌥⇧D"_s, [&] { isPressed = true; });
    type({u"key"_s, u"alt+shift+d"_s});
    EXPECT_TRUE(comesTrue([&] { return isPressed; }));
}

TEST(GlobalHotKeysDesktopTests, followsALetterToAnotherKey)
{
    GlobalHotKeys hotKeys;
    int pressed = 0;
    hotKeys.add(u"⌥⇧A"_s, [&] { ++pressed; });
    outputOf(u"setxkbmap"_s, {u"fr"_s});
    EXPECT_TRUE(comesTrue([&] {
        type({u"key"_s, u"alt+shift+24"_s}); // where the Q was
        return pressed > 0;
    }));
    outputOf(u"setxkbmap"_s, {u"us"_s});
}
