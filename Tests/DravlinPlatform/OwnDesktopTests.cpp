// What other tests rely on when they run under Scripts/desktop.
#include "Applications/InstalledApplications.h"
#include "Support/Programs.h"
#include "Support/SessionServices.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

QByteArray askBus(const QString& bus, const QString& method, const QStringList& arguments = {})
{
    const QStringList call{
        bus, u"--print-reply=literal"_s, u"--dest=org.freedesktop.DBus"_s, u"/"_s, "org.freedesktop.DBus."_L1 + method};
    return outputOf(u"dbus-send"_s, call + arguments).simplified();
}

}

TEST(OwnDesktopTests, hasASystemBusOnWhichATestCanStandInForTheMachine)
{
    ASSERT_TRUE(qgetenv("DBUS_SYSTEM_BUS_ADDRESS").contains(qgetenv("XDG_RUNTIME_DIR")));
    EXPECT_EQ(askBus(u"--system"_s, u"ListActivatableNames"_s), "array [ org.freedesktop.DBus ]");
    EXPECT_EQ(askBus(u"--system"_s, u"RequestName"_s, {u"string:org.freedesktop.login1"_s, u"uint32:0"_s}), "uint32 1");
}

TEST(OwnDesktopTests, startsAServiceOfTheMachineOnlyWhenATestAllowsIt)
{
    const auto start = [] {
        return askBus(u"--session"_s, u"StartServiceByName"_s, {u"string:ca.desrt.dconf"_s, u"uint32:0"_s});
    };
    EXPECT_EQ(start(), "");
    allowSessionService("ca.desrt.dconf");
    EXPECT_EQ(start(), "uint32 1");
}

TEST(OwnDesktopTests, hasFiveApplicationsOfItsOwn)
{
    const auto isOurs = [](const auto& application) {
        return application.isListed && application.identifier.startsWith("example.dravlin."_L1);
    };
    EXPECT_EQ(std::ranges::count_if(InstalledApplications::all(), isOurs), 5);
}
