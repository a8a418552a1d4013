#include "Panel/LauncherCall.h"

#include <gtest/gtest.h>

TEST(LauncherCallTests, leadsWhereTheUserWantsToGoOn)
{
    using enum LauncherMoment::Keyboard;
    using enum LauncherMoment::Dialog;
    using enum LauncherAnswer;
    const struct {
        const char* moment;
        LauncherMoment::Keyboard keyboard;
        bool isInFront;
        LauncherMoment::Dialog dialog;
        LauncherAnswer toAltSpace, toStart, toOther;
    } cases[] = {
        {"They are elsewhere", elsewhere, false, none, comeAnew, comeAnew, comeAnew},
        {"They type into it", launcher, true, none, goBack, stay, comeAnew},
        {"They have clicked beside it", elsewhere, true, none, goBack, comeAnew, comeAnew},
        {"A program has opened late", lateProgram, true, none, comeAnew, comeAnew, comeAnew},
        {"Also while a form is open", lateProgram, true, form, comeAnew, comeAnew, comeAnew},
        {"They are back from a form", elsewhere, false, form, goToDialog, goToDialog, goToDialog},
        {"They came to it from a form", launcher, true, form, goBack, stay, comeAnew},
        {"They come to it from a form", dialog, false, form, comeAnew, comeAnew, comeAnew},
        {"It asks about a row", dialog, true, question, goBack, stay, stay},
        {"They left that question", elsewhere, true, question, goToDialog, goToDialog, goToDialog},
        {"A workflow asks, too", launcher, true, looseQuestion, goBack, stay, comeAnew},
        {"They left that question", elsewhere, true, looseQuestion, goToDialog, goToDialog, goToDialog},
    };
    for (const auto& [moment, keyboard, isInFront, dialog, toAltSpace, toStart, toOther] : cases) {
        const LauncherMoment now{keyboard, isInFront, dialog};
        EXPECT_EQ(answerTo(LauncherCall::altSpace, now), toAltSpace) << moment;
        EXPECT_EQ(answerTo(LauncherCall::start, now), toStart) << moment;
        EXPECT_EQ(answerTo(LauncherCall::other, now), toOther) << moment;
    }
}
