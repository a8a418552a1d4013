#pragma once

#include "Desktop/ApplicationWindows.h"

#include <QList>
#include <QObject>
#include <QSet>

#include <chrono>
#include <functional>
#include <optional>
#include <thread>

// Hot keys that a Wayland desktop hands over itself, whichever program is in front. It may ask the user first, and
// lists them in its own settings. Main thread alone.
class ShortcutPortal {
public:
    struct Shortcut {
        QString id;
        QString title; // in the desktop's settings
        QString keys; // as in the shortcut guide; the desktop may give others
        std::function<void()> pressed;
    };
    enum class Answer { awaited, asked, yes, no }; // asked: by now its question may stand on the screen

    // Whether the desktop gave them when it was last asked; nothing where it never was. One that asks the user does so
    // at each start until they agree, and nobody expects that question at login.
    static std::optional<bool> wereAllowed();

    // Asks in the background. GNOME puts its question in front of that window, or else behind what stays on top.
    // Then calls back with the keys that the user has given up in KDE's settings, and again when that changes.
    using GivenUp = std::function<void(const QSet<QString>& keys)>;
    explicit ShortcutPortal(
        const QList<Shortcut>& shortcuts, const std::optional<ApplicationWindow>& asking = {},
        const GivenUp& givenUp = [](const auto&) {});
    // Nobody is told when the desktop lets go of a key of its own. Asks anew, unless this one has come before: that
    // alone proves that it is ours.
    void tryAgainFor(const QString& id, const ApplicationWindow& asking);

    // Whether the desktop hands them over. A yes promises no single key: KDE says it even of one that it keeps. Safe to
    // call from every thread, and waits so long for the answer.
    static Answer answer(std::chrono::milliseconds patience = {});

private:
    void start();
    void converse(const std::stop_token& stop);
    void receiveKeys(const std::stop_token& stop); // until the session ends
    void press(const QString& id);
    void lookForGivenUpKeys();

    const QList<Shortcut> m_shortcuts;
    const GivenUp m_givenUp;
    std::optional<ApplicationWindow> m_asking;
    QSet<QString> m_arrived;
    QObject m_mainThread;
    std::jthread m_conversation;
};
