#pragma once

#include "X11/DesktopError.h"

#include <QSet>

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
    // Other programs get these, until a later call leaves them out.
    void leaveToOthers(const QSet<QString>& keys);
    // Nobody is told when another program lets go of a key. Not to be called from a hot key's own function.
    void tryRefusedAgain();
    // Whether another program had the launcher's key at the last try. Safe to call from every thread.
    static bool isAltSpaceTaken();

private:
    class Grabs;
    std::unique_ptr<Grabs> m_grabs;
};
