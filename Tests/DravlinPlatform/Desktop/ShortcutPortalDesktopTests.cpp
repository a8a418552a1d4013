#include "Desktop/ShortcutPortal.h"

#include "Support/TestPortal.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace std::string_view_literals;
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

    for (const char* desktop : {"KDE", "GNOME"}) {
        SCOPED_TRACE(desktop);
        pressed.clear();
        qputenv("XDG_CURRENT_DESKTOP", desktop);
        TestPortal portal(TestPortal::Answer::allow);
        const auto comes = [&](const char* id) {
            return comesTrue([&, before = pressed.size()] {
                portal.press(id); // does nothing until the desktop has been asked
                return pressed.size() > before && pressed.last() == QLatin1StringView(id);
            });
        };
        ShortcutPortal keys(shortcuts);
        EXPECT_EQ(ShortcutPortal::answer(10s), Answer::yes);
        EXPECT_TRUE(ShortcutPortal::wereAllowed());
        const bool isKde = desktop == "KDE"sv;
        for (const char* trigger : {"'ALT+space'", "'ALT+SHIFT+c'", isKde ? "'ALT+0x3c'" : "'ALT+SHIFT+comma'"})
            EXPECT_TRUE(comesTrue([&] { return portal.calls().contains(trigger); })) << trigger;
        portal.press("unknown");
        EXPECT_TRUE(comes("chat"));

        const auto beginsAnew = [&](int times) {
            return comesTrue([&] { return portal.calls().count("\nCreateSession ") == times; });
        };
        portal.endSession();
        EXPECT_TRUE(beginsAnew(2));
        EXPECT_TRUE(comes("launcher"));
        isKde ? portal.restart() : portal.restartDesktopsPart();
        EXPECT_TRUE(beginsAnew(3));
        EXPECT_TRUE(comes("chat"));
        EXPECT_EQ(ShortcutPortal::answer(10s), Answer::yes);
        keys.tryAgainFor(u"chat"_s);
        keys.tryAgainFor(u"settings"_s);
        EXPECT_TRUE(beginsAnew(4));
        EXPECT_TRUE(comes("settings"));
        EXPECT_EQ(portal.calls().count("\nBindShortcuts "), isKde ? 0 : 1) << "it would open its settings each time";
    }
}
