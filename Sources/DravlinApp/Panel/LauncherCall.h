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
    // The latest that is open. A question closes with the launcher, unless it is loose or about a form.
    enum class Dialog { none, question, looseQuestion, form };

    Keyboard keyboard;
    bool isInFront; // the launcher, and no other window may cover it
    Dialog dialog;
};

enum class LauncherAnswer {
    goBack, // the launcher hides, and the keyboard goes where the user was before
    stay, // with all that is typed
    goToDialog,
    comeAnew // with the keyboard and an empty search field
};

constexpr LauncherAnswer answerTo(LauncherCall call, const LauncherMoment& now)
{
    using enum LauncherAnswer;
    using enum LauncherMoment::Dialog;
    using enum LauncherMoment::Keyboard;
    const bool hides = call == LauncherCall::altSpace && now.isInFront;
    const bool isAsking = now.dialog == question;
    const bool isDialogFirst = now.dialog == form ? !now.isInFront : now.dialog != none;
    switch (now.keyboard) {
    case launcher:
        return call == LauncherCall::start ? stay : isAsking ? goToDialog : hides ? goBack : comeAnew;
    case dialog:
        return hides ? goBack : isAsking ? stay : comeAnew;
    case lateProgram:
        return isDialogFirst ? goToDialog : comeAnew;
    case elsewhere:
        return isDialogFirst ? goToDialog : hides ? goBack : comeAnew;
    }
    return stay;
}
