#include "Actions/Opening.h"

#include "Actions/Attempt.h"
#include "Actions/Delivery.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "Launcher/RecordChange.h"

using namespace Qt::StringLiterals;

// As a file on a server that is gone.
TEST(OpeningTests, oneThatHangsHoldsUpNothingElse)
{
    TestLauncher launcher;
    UnifiedLauncherModel& model = launcher.model();
    std::promise<void> returned;
    std::atomic<int> starts = 0;
    const auto hang = [&, back = returned.get_future().share()] {
        ++starts;
        back.wait();
    };
    const Opening silent{u"file:silent"_s, hang, u"Could not open silent."_s};
    openElsewhere(launcher, silent);
    openElsewhere(launcher, silent);
    EXPECT_TRUE(model.isAtWork(u"file:silent"_s));

    Delivery delivery{[] {}, u"Could not copy."_s, u"clipboard:1"_s};
    copyToClipboard(launcher.errand(), delivery, [&] { model.setStatusMessage(u"Copied"_s); });
    EXPECT_TRUE(QTest::qWaitFor([&] { return model.statusMessage() == u"Copied"_s; }));
    openElsewhere(launcher, {u"file:other"_s, [] {}, u"Could not open other."_s});
    EXPECT_TRUE(QTest::qWaitFor([&] { return launcher.state == TestLauncher::State::hidden; }));

    returned.set_value();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !model.isAtWork(); }));
    EXPECT_EQ(starts, 1);
}

TEST(OpeningTests, tellsOfAFailureThatComesAfterTheLauncherHasClosed)
{
    TestLauncher launcher;
    const QString failure = u"It failed."_s;
    const auto fail = [] { throw std::runtime_error("as planned"); };
    const std::function<void()> actions[] = {
        [&] {
            openElsewhere(launcher, {u"file:gone"_s, fail, failure});
        },
        [&] {
            copyToClipboard(launcher.errand(), {fail, failure}, [] {});
        },
        [&] { attempt(launcher.errand(), failure, fail, [] {}); },
        [&] { changeRecord(launcher.model(), RecordChange::of(fail, {}, failure)); },
    };
    for (const auto& act : actions) {
        launcher.model().setStatusMessage({});
        act();
        launcher.dismiss();
        ASSERT_TRUE(launcher.says(failure));
        launcher.show();
        EXPECT_TRUE(launcher.says(failure));
    }
}
