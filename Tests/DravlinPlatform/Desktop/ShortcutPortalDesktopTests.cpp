#include "Desktop/ShortcutPortal.h"

#include "Support/TestPortal.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Answer = ShortcutPortal::Answer;

TEST(ShortcutPortalDesktopTests, handsOverEachPress)
{
    QStringList pressed;
    const auto shortcut = [&](const QString& id, const QString& keys) {
        return ShortcutPortal::Shortcut{id, id, keys, [&pressed, id] { pressed.append(id); }};
    };
    const QList shortcuts{
        shortcut(u"launcher"_s, u"⌥ Space"_s), shortcut(u"chat"_s, u"⌥⇧C"_s), shortcut(u"settings"_s, u"⌥⇧,"_s)};
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    {
        const ShortcutPortal nobody(shortcuts);
        EXPECT_EQ(ShortcutPortal::answer(10s), Answer::no);
        EXPECT_FALSE(ShortcutPortal::wereAllowed());
    }

    TestPortal portal(TestPortal::Answer::allow);
    ShortcutPortal keys(shortcuts);
    EXPECT_EQ(ShortcutPortal::answer(10s), Answer::yes);
    EXPECT_TRUE(ShortcutPortal::wereAllowed());
    for (const char* trigger : {"'ALT+space'", "'ALT+SHIFT+c'", "'ALT+0x3c'"})
        EXPECT_TRUE(comesTrue([&] { return portal.calls().count(trigger) == 2; }))
            << "some desktops take it from one call, some from the other";
    for (const char* id : {"chat", "unknown", "launcher"})
        portal.press(id);
    EXPECT_TRUE(comesTrue([&] { return pressed == QStringList{u"chat"_s, u"launcher"_s}; }));

    portal.endSession(); // as when the portal restarts
    const auto asked = [&](int times) {
        return comesTrue([&] { return portal.calls().count("\nBindShortcuts ") == times; });
    };
    EXPECT_TRUE(asked(2));
    EXPECT_EQ(ShortcutPortal::answer(10s), Answer::yes);
    keys.tryAgainFor(u"chat"_s);
    keys.tryAgainFor(u"dictation"_s);
    EXPECT_TRUE(asked(3));
    portal.press("chat");
    EXPECT_TRUE(comesTrue([&] { return pressed.size() == 3; }));
}
