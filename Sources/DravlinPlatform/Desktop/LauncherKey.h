#pragma once

#include <QObject>

#include <chrono>

// Alt+Space is to open the launcher from everywhere, but most desktops keep it for something of theirs. Some let it go
// when they are asked as their own settings ask. Main thread alone, but for the static calls.
class LauncherKey final : public QObject {
    Q_OBJECT

public:
    static LauncherKey& shared();

    static bool canBeTaken(); // on this desktop
    // Why it doesn't open the launcher from everywhere; empty where it does. Waits so long for what a Wayland desktop
    // answers to ShortcutPortal: it may ask the user.
    static QString hindrance(std::chrono::milliseconds patience);

    // From whoever has it, in the background.
    void take();

Q_SIGNALS:
    void perhapsFree(); // whoever was refused it should try again
    void settled(); // whether Dravlin has it by now or not
};
