#include "Panel/LauncherCall.h"

#include <gtest/gtest.h>

TEST(LauncherCallTests, leadsWhereTheUserWantsToGoOn)
{
    using enum LauncherMoment::Keyboard;
    using enum LauncherMoment::Question;
    using enum LauncherAnswer;
    const struct {
        const char* moment;
        LauncherMoment::Keyboard keyboard;
        bool isInFront;
        LauncherMoment::Question question;
        LauncherAnswer toAltSpace, toStart, toOther;
    } cases[] = {
        {"They are elsewhere", elsewhere, false, none, comeAnew, comeAnew, comeAnew},
        {"They type into it", launcher, true, none, goBack, stay, comeAnew},
        {"They have clicked beside it", elsewhere, true, none, goBack, comeAnew, comeAnew},
        {"A program has opened late", lateProgram, true, none, comeAnew, comeAnew, comeAnew},
        {"They come to it from a form", dialog, false, none, comeAnew, comeAnew, comeAnew},
        {"It asks about a row", dialog, true, bound, goBack, stay, stay},
        {"They left that question", elsewhere, true, bound, goToQuestion, goToQuestion, goToQuestion},
        {"A workflow asks, too", launcher, true, loose, goBack, stay, comeAnew},
        {"They left that question", elsewhere, true, loose, goToQuestion, goToQuestion, goToQuestion},
    };
    for (const auto& [moment, keyboard, isInFront, question, toAltSpace, toStart, toOther] : cases) {
        const LauncherMoment now{keyboard, isInFront, question};
        EXPECT_EQ(answerTo(LauncherCall::altSpace, now), toAltSpace) << moment;
        EXPECT_EQ(answerTo(LauncherCall::start, now), toStart) << moment;
        EXPECT_EQ(answerTo(LauncherCall::other, now), toOther) << moment;
    }
}
