#pragma once

#include "X11/DesktopError.h"

#include <chrono>
#include <functional>
#include <memory>

enum class HotKeyError { // each carries the keys
    heldByAnotherProgram,
    noSuchKey
};
QString describe(const Error<HotKeyError>& error);

// Keys that work whichever program is in front. Main thread alone.
class GlobalHotKeys {
public:
    GlobalHotKeys(); // throws DesktopError
    ~GlobalHotKeys();

    // The keys are written as in the shortcut guide: "⌥ Space", "⌥⇧D". They count once however long they are held.
    // Throws HotKeyError, and goes on wanting them: a key that the keyboard lacks may come with another layout.
    void add(const QString& keys, const std::function<void()>& pressed);
    // What the user has to know of the keys; empty where those of the launcher work in every program. A Wayland desktop
    // lets them be taken, and then hands over those alone that are pressed in an X11 program, unless ShortcutPortal has
    // it do more. Waits so long for what that says.
    static QString limits(std::chrono::milliseconds patience = {});

    // Nobody is told when another program lets go of a key. Not to be called from a hot key's own function.
    void tryRefusedAgain();

private:
    class Grabs;
    std::unique_ptr<Grabs> m_grabs;
};
