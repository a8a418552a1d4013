#pragma once

#include <QtGlobal>

#include <thread>

// Notes what text the keyboard is in, in a Wayland desktop's own windows. Programs tell that to screen readers, and
// nobody else knows which of these windows are terminals. Once the launcher has the keyboard it is too late to ask. It
// listens on a thread of its own, so a program that hangs keeps nobody waiting.
class FocusedText {
public:
    enum class Kind : quint8 { unknown, editor, terminal }; // unknown also where no program tells, or nobody listens

    FocusedText();

    // Neither call waits for anybody.
    static Kind now();
    // What had the keyboard when the launcher was called. That begins with the second call.
    static Kind before();
    // Whether the program that had it leaves keys to a screen reader that wants them.
    static bool askedScreenReader();
    // Its process, or the one that speaks for it from a sandbox; 0 when unknown.
    static qint64 processBefore();
    static void remember();

private:
    std::jthread m_thread;
};
