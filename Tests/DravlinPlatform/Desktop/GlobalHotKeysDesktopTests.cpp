#include "Desktop/GlobalHotKeys.h"

#include "Support/LauncherKeyOfAnother.h"
#include "Support/Layouts.h"
#include "Support/Programs.h"
#include "Support/Testing.h"
#include "X11/Connection.h"

#include <QAbstractEventDispatcher>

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

TEST(GlobalHotKeysDesktopTests, keepsAHeldKeyOfTheDesktopFromWriting)
{
    GlobalHotKeys hotKeys;
    hotKeys.add(u"⌥ Space"_s, [] {});
    const auto isKept = [](quint8 type, xcb_timestamp_t time) {
        xcb_key_press_event_t event = {};
        event.response_type = type;
        event.detail = 65; // Space
        event.time = time;
        qintptr result = 0;
        return QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", &event, &result);
    };
    isKept(XCB_KEY_RELEASE, 1); // the X server repeats what went down before a window of ours was there
    EXPECT_TRUE(isKept(XCB_KEY_PRESS, 1));
    isKept(XCB_KEY_RELEASE, 2);
    EXPECT_FALSE(isKept(XCB_KEY_PRESS, 3)) << "the first space that is typed";
    isKept(XCB_KEY_RELEASE, 4);
    EXPECT_FALSE(isKept(XCB_KEY_PRESS, 4)) << "held to write several";
}

TEST(GlobalHotKeysDesktopTests, tellsWhichKeysAreTaken)
{
    std::optional<LauncherKeyOfAnother> other(std::in_place);
    GlobalHotKeys hotKeys;
    EXPECT_FALSE(GlobalHotKeys::isAltSpaceTaken());
    EXPECT_EQ(errorOf<HotKeyError>([&] { hotKeys.add(u"⌥ Space"_s, [] {}); }), HotKeyError::heldByAnotherProgram);
    EXPECT_EQ(errorOf<HotKeyError>([&] { hotKeys.add(u"⌥⌫"_s, [] {}); }), HotKeyError::noSuchKey);
    bool isPressed = false;
    hotKeys.add(u"⌥⇧D"_s, [&] { isPressed = true; });
    type({u"key"_s, u"alt+shift+d"_s});
    EXPECT_TRUE(comesTrue([&] { return isPressed; }));

    EXPECT_TRUE(GlobalHotKeys::isAltSpaceTaken());
    other.reset();
    EXPECT_TRUE(comesTrue([&] {
        hotKeys.tryRefusedAgain();
        return !GlobalHotKeys::isAltSpaceTaken();
    }));
}

TEST(GlobalHotKeysDesktopTests, followsALetterToAnotherKey)
{
    GlobalHotKeys hotKeys;
    int pressed = 0;
    hotKeys.add(u"⌥⇧A"_s, [&] { ++pressed; });
    const Layouts layouts(u"fr"_s);
    EXPECT_TRUE(comesTrue([&] {
        type({u"key"_s, u"alt+shift+24"_s}); // where the Q was
        return pressed > 0;
    }));
}

// KDE lets go of its keys at a change of the keyboard, and takes them again at once.
TEST(GlobalHotKeysDesktopTests, leavesAKeyToAnotherProgramWhenTheLayoutChanges)
{
    std::optional<LauncherKeyOfAnother> other(std::in_place);
    GlobalHotKeys hotKeys;
    EXPECT_EQ(errorOf<HotKeyError>([&] { hotKeys.add(u"⌥ Space"_s, [] {}); }), HotKeyError::heldByAnotherProgram);
    bool isPressed = false;
    hotKeys.add(u"⌥⇧A"_s, [&] { isPressed = true; });
    other.reset();
    const Layouts layouts(u"fr"_s);
    EXPECT_TRUE(comesTrue([&] {
        type({u"key"_s, u"alt+shift+24"_s});
        return isPressed;
    }));
    EXPECT_TRUE(GlobalHotKeys::isAltSpaceTaken());
}

TEST(GlobalHotKeysDesktopTests, followsASwitchOfLayouts)
{
    const Layouts layouts(u"us,us(dvorak),ru,us(dvorak)"_s);
    GlobalHotKeys hotKeys;
    int pressed = 0;
    hotKeys.add(u"⌥⇧D"_s, [&] { ++pressed; });
    for (const quint8 keyOfD : std::array<quint8, 4>{43, 40, 43, 40}) {
        layouts.switchToNext();
        pressed = 0;
        EXPECT_TRUE(comesTrue([&] {
            if (pressed == 0) // or one more would count for the next layout
                Layouts::press({Layouts::alt, Layouts::shift, keyOfD});
            return pressed > 0;
        })) << int(keyOfD);
    }
}

TEST(GlobalHotKeysDesktopTests, takesAKeyThatComesWithAnotherLayout)
{
    std::optional<Layouts> withoutLatinLetters(u"ru"_s);
    GlobalHotKeys hotKeys;
    bool isPressed = false;
    EXPECT_EQ(errorOf<HotKeyError>([&] { hotKeys.add(u"⌥⇧D"_s, [&] { isPressed = true; }); }), HotKeyError::noSuchKey);
    withoutLatinLetters.reset();
    EXPECT_TRUE(comesTrue([&] {
        type({u"key"_s, u"alt+shift+d"_s});
        return isPressed;
    }));
}
