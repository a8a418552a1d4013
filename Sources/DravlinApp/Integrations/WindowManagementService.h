#pragma once

#include "Desktop/WindowFrames.h"
#include "Windows/SavedWindowLayout.h"

#include <mutex>

// Moves the windows of other programs, and back. Calls block for some 300 ms, wait for each other, and may come from
// any thread. Throws DesktopError when the X server goes away.
class WindowManagementService {
public:
    static WindowManagementService& shared();

    struct Outcome {
        enum class Kind {
            succeeded, // this and the next have a message
            failed,
            accessibilityRequired, // this desktop lets nobody move windows
            targetUnavailable, // or it is one of ours
            unsupportedWindow
        };

        Kind kind;
        QString message = {};

        bool operator==(const Outcome&) const = default;
    };

    Outcome apply(const WindowLayoutSpec& layout, const std::optional<ApplicationWindow>& target);
    // Next or previous.
    Outcome moveToAdjacentDisplay(
        const WindowDisplayPreference& direction, const std::optional<ApplicationWindow>& target);
    // Of the moves since the start, the newest. One that can't be undone stays the newest.
    Outcome undoLastMove();

    // The place of the window as a new layout of this name, which isn't stored yet; or why there is none.
    std::variant<SavedWindowLayout, Outcome> captureCurrentLayout(
        const QString& name, const std::optional<ApplicationWindow>& target);

private:
    struct UndoEntry {
        ApplicationWindow window;
        WindowPlace place; // before the move
    };

    Outcome move(const ApplicationWindow& window, const WindowRect& frame, WindowFrames::Aim aim,
        const QString& success, const QString& failure);

    std::mutex m_mutex; // held for a whole move
    QList<UndoEntry> m_undoStack; // the newest last
};
