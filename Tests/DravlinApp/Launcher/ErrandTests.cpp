#include "Launcher/Errand.h"

#include "DravlinApp/Actions/TestLauncher.h"

using namespace Qt::StringLiterals;
using State = TestLauncher::State;

// The launcher is closed, as after a hot key, and is opened again by its user afterwards.
TEST(ErrandTests, reachesTheUserWhereTheyAre)
{
    struct Case {
        std::function<void(const Errand&)> answer;
        State state; // the launcher's after the answer
        std::optional<QString> nextTime; // what it says when it is opened
    };
    const QString sentence = u"A sentence"_s;
    const auto later = [&](const Errand& errand) {
        QCoreApplication::processEvents();
        errand.tell(sentence);
    };
    const auto mentionAnnounced = [&](const Errand& errand) {
        const Errand worker = errand;
        errand.announce(u"It is going on…"_s);
        worker.mention(sentence);
    };
    const Case cases[] = {
        {[&](const Errand& errand) { errand.tell(sentence); }, State::open, std::nullopt},
        {later, State::hidden, sentence},
        {[&](const Errand& errand) { errand.mention(sentence); }, State::hidden, std::nullopt},
        {mentionAnnounced, State::hidden, sentence},
    };
    for (const auto& [answer, state, nextTime] : cases) {
        TestLauncher launcher;
        launcher.hide();
        answer(launcher.errand());
        EXPECT_EQ(launcher.state, state);
        EXPECT_EQ(launcher.model().statusMessage(), sentence);
        if (state == State::open)
            launcher.hide();
        launcher.show();
        EXPECT_TRUE(QTest::qWaitFor([&] { return launcher.model().statusMessage() == nextTime; }));
    }
}

TEST(ErrandTests, tellsUntilItCanHaveBeenRead)
{
    const QString sentence = u"A sentence"_s;
    TestLauncher launcher;
    UnifiedLauncherModel& model = launcher.model();
    const auto isTold = [&] { return model.statusMessage() == sentence; };

    const Errand errand = launcher.errand();
    QCoreApplication::processEvents();
    errand.tell(sentence);
    launcher.hide(); // whoever asked there has seen it
    launcher.show();
    EXPECT_FALSE(isTold());

    const Errand awaited = launcher.errand();
    QCoreApplication::processEvents();
    awaited.tell(sentence);
    QTest::qWait(600);
    model.type(u"s"_s); // perhaps what the sentence asks for
    EXPECT_FALSE(isTold());

    const Errand other = launcher.errand();
    QCoreApplication::processEvents();
    model.type(u"so"_s);
    other.tell(sentence);
    QTest::qWait(600);
    model.type(u"som"_s);
    EXPECT_TRUE(isTold());
    launcher.hide();
    launcher.show();
    EXPECT_TRUE(isTold());

    QTest::qWait(2'100); // long enough to read it
    model.type(u"something"_s);
    EXPECT_FALSE(isTold());
}

TEST(ErrandTests, leavesTheLauncherToAUserWhoHasGoneOn)
{
    for (const auto leave : {&Errand::hide, &Errand::goBack}) {
        TestLauncher launcher;
        const Errand errand = launcher.errand();
        launcher.show();
        (errand.*leave)();
        EXPECT_EQ(launcher.state, State::open);
        (launcher.errand().*leave)();
        EXPECT_NE(launcher.state, State::open);
    }
    TestLauncher launcher;
    const Errand errand = launcher.errand();
    launcher.dismiss();
    errand.comeBack();
    EXPECT_EQ(launcher.state, State::dismissed);
}
