#include "System/OwnOfDesktop.h"

#include "Support/Testing.h"
#include "System/PreferenceSuite.h"

#include <QScopeGuard>

using namespace Qt::StringLiterals;

TEST(OwnOfDesktopTests, leavesWhatAFormerVersionNotedToTheFirstDesktop)
{
    const auto restore =
        qScopeGuard([before = qgetenv("XDG_CURRENT_DESKTOP")] { qputenv("XDG_CURRENT_DESKTOP", before); });
    const QString suite = u"test.desktops"_s, told = u"told"_s;
    PreferenceSuite(suite).change([&](Json::Object& values) { values[told] = Json::write(1); });
    const auto isToldOn = [&](const char* desktop) {
        qputenv("XDG_CURRENT_DESKTOP", desktop);
        return !PreferenceSuite(suite).value(ownOfDesktop(suite, told)).isNull();
    };
    EXPECT_TRUE(isToldOn("GNOME"));
    EXPECT_FALSE(isToldOn("KDE"));
    EXPECT_TRUE(isToldOn("GNOME"));
}
