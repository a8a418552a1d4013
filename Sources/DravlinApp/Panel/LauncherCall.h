#pragma once

enum class LauncherCall {
    altSpace,
    start, // of Dravlin, again. It may be the same key, still held, and never hides what is typed
    other // by the tray or by Dravlin itself
};

// All that decides what comes of a call.
struct LauncherMoment {
    enum class Keyboard {
        launcher,
        dialog, // a form or question of the launcher
        lateProgram, // which has taken it from the launcher by itself, as one does that opens late
        elsewhere // where the user went, or nobody has it yet
    };
    // The latest question that is open. It closes with the launcher, unless it is loose. Forms don't count, nor what is
    // asked about them: whoever has left one for another program wants the launcher.
    enum class Question { none, bound, loose };

    Keyboard keyboard;
    bool isInFront; // the launcher, and no other window may cover it
    Question question;
};

enum class LauncherAnswer {
    goBack, // the launcher hides, and the keyboard goes where the user was before
    stay, // with all that is typed
    goToQuestion,
    comeAnew // with the keyboard and an empty search field
};

constexpr LauncherAnswer answerTo(LauncherCall call, const LauncherMoment& now)
{
    using enum LauncherAnswer;
    using enum LauncherMoment::Keyboard;
    const bool hides = call == LauncherCall::altSpace && now.isInFront;
    const bool isAsking = now.question == LauncherMoment::Question::bound;
    const bool isAnyOpen = now.question != LauncherMoment::Question::none;
    switch (now.keyboard) {
    case launcher:
        return call == LauncherCall::start ? stay : isAsking ? goToQuestion : hides ? goBack : comeAnew;
    case dialog:
        return hides ? goBack : isAsking ? stay : comeAnew;
    case lateProgram:
        return isAnyOpen ? goToQuestion : comeAnew;
    case elsewhere:
        return isAnyOpen ? goToQuestion : hides ? goBack : comeAnew;
    }
    return stay;
}
