#include "Desktop/ShortcutPortal.h"

#include "Support/TestPortal.h"
#include "Support/Testing.h"
#include "System/PreferenceSuite.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace std::string_view_literals;
using Answer = ShortcutPortal::Answer;

namespace {

struct ShortcutPortalDesktopTests : testing::Test {
    ShortcutPortal::Shortcut shortcut(const QString& id, const QString& keys)
    {
        return {id, id, keys, [this, id] { pressed.append(id); }};
    }

    QStringList pressed;
};

}

TEST_F(ShortcutPortalDesktopTests, handsOverEachPress)
{
    const QList shortcuts{
        shortcut(u"launcher"_s, u"⌥ Space"_s), shortcut(u"chat"_s, u"⌥⇧C"_s), shortcut(u"settings"_s, u"⌥⇧,"_s)};
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    {
        const ShortcutPortal nobody(shortcuts);
        EXPECT_EQ(ShortcutPortal::answer(10s), Answer::no);
        EXPECT_EQ(ShortcutPortal::wereAllowed(), std::nullopt);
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
        EXPECT_EQ(ShortcutPortal::wereAllowed(), true);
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
        keys.tryAgainFor(u"chat"_s, {});
        keys.tryAgainFor(u"settings"_s, {});
        EXPECT_TRUE(beginsAnew(4));
        EXPECT_TRUE(comes("settings"));
        EXPECT_EQ(portal.calls().count("\nBindShortcuts "), isKde ? 0 : 1) << "it would open its settings each time";
    }
}

TEST_F(ShortcutPortalDesktopTests, tellsWhichKeysAreGivenUpInKdesSettings)
{
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    TestPortal portal(TestPortal::Answer::allow);
    PreferenceSuite(consentSuite).remove();
    portal.setKeys("launcher", {}); // as from the second login on, where KRunner had Alt+Space at the first
    std::optional<QSet<QString>> givenUp;
    const QString comma = u"⌥⇧,"_s, space = u"⌥ Space"_s;
    const ShortcutPortal desktop({shortcut(u"launcher"_s, space), shortcut(u"settings"_s, comma)}, {},
        [&](const QSet<QString>& keys) { givenUp = keys; });
    EXPECT_TRUE(comesTrue([&] { return givenUp.has_value(); }));
    EXPECT_EQ(givenUp, QSet<QString>());

    constexpr int alt = Qt::ALT, another = int(Qt::META) | int(Qt::Key_F);
    const struct {
        const char* shortcut;
        QList<int> keys;
        QSet<QString> givenUp;
    } cases[] = {
        {"settings", {}, {comma}},
        {"settings", {alt | ';'}, {}}, // the same key, on the keyboard that was there when KDE got to know it
        {"settings", {alt | 0x937}, {}}, // an Indian one
        {"settings", {another}, {comma}},
        {"launcher", {0}, {comma}}, // KDE's own had it from the beginning, and may let it go
        {"launcher", {another, alt | ' '}, {comma}},
        {"launcher", {}, {comma, space}},
        {"settings", {alt | '<'}, {space}},
    };
    for (const auto& each : cases) {
        givenUp.reset();
        portal.setKeys(each.shortcut, each.keys);
        EXPECT_TRUE(comesTrue([&] { return givenUp.has_value(); }));
        EXPECT_EQ(givenUp, each.givenUp) << each.shortcut << ' ' << each.keys.value(0);
    }
}

TEST_F(ShortcutPortalDesktopTests, countsAHeldKeyOnceOnGnome)
{
    qputenv("XDG_CURRENT_DESKTOP", "GNOME");
    TestPortal portal(TestPortal::Answer::allow);
    const ShortcutPortal keys({shortcut(u"launcher"_s, u"⌥ Space"_s), shortcut(u"chat"_s, u"⌥⇧C"_s)});
    EXPECT_EQ(ShortcutPortal::answer(10s), Answer::yes);

    outputOf(u"xdotool"_s, {u"keydown"_s, u"space"_s});
    portal.hold("launcher");
    portal.press("launcher");
    portal.press("chat");
    EXPECT_TRUE(comesTrue([&] { return pressed.contains(u"chat"_s); }));
    outputOf(u"xdotool"_s, {u"keyup"_s, u"space"_s});
    EXPECT_EQ(pressed, QStringList({u"launcher"_s, u"launcher"_s, u"chat"_s}));

    pressed.clear();
    outputOf(u"xdotool"_s, {u"keydown"_s, u"alt"_s}); // and not Space: it was up in between
    portal.hold("launcher");
    portal.press("chat");
    EXPECT_TRUE(comesTrue([&] { return pressed.contains(u"chat"_s); }));
    outputOf(u"xdotool"_s, {u"keyup"_s, u"alt"_s});
    EXPECT_EQ(pressed, QStringList({u"launcher"_s, u"launcher"_s, u"chat"_s}))
        << "a second press came when a repeat was due";
}

TEST_F(ShortcutPortalDesktopTests, countsAHeldKeyOnceOnKde)
{
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    TestPortal portal(TestPortal::Answer::allow);
    const ShortcutPortal keys({shortcut(u"launcher"_s, u"⌥ Space"_s), shortcut(u"chat"_s, u"⌥⇧C"_s)});
    EXPECT_EQ(ShortcutPortal::answer(10s), Answer::yes);
    portal.hold("launcher");
    for (const char* id : {"chat", "launcher", "launcher"})
        portal.press(id);
    EXPECT_TRUE(comesTrue([&] { return pressed.size() >= 4; }));
    EXPECT_EQ(pressed, QStringList({u"launcher"_s, u"chat"_s, u"launcher"_s, u"launcher"_s}));
}
