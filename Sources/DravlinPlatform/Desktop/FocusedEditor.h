#pragma once

#include <thread>

// Notes whether the keyboard is in an editable text of a Wayland desktop's own window. Programs tell that to screen
// readers, and terminals tell that they are none. Once the launcher has the keyboard it is too late to ask. It listens
// on a thread of its own, so a program that hangs keeps nobody waiting.
class FocusedEditor {
public:
    FocusedEditor();

    // False also where no program tells, or nobody listens. Neither call waits for anybody.
    static bool hasKeyboard();
    // Whether it had the keyboard when the launcher was called. That begins with the second call.
    static bool hadKeyboard();
    static void remember();

private:
    std::jthread m_thread;
};
