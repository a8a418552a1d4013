#pragma once

#include "Desktop/ApplicationWindows.h"

#include <QPointer>
#include <QWidget>

// Shows the window where it is, in front and with the keyboard. It comes from another workspace, too.
void bringToFront(QWidget& window);
// Each time that the user goes on in another program, for as long as the object lives.
void whenUserLeaves(QObject& object, const std::function<void()>& act);

// Where the user was before the launcher came: in another program, or in another window of ours. What they pick is
// pasted there, and the keyboard goes back there.
class FormerPlace {
public:
    // Looks anew. While they are in the launcher, or in a dialog that closes with it, what was known stays.
    void note(const QWidget& launcher);

    const std::optional<ApplicationWindow>& program() const { return m_program; } // never ours
    std::optional<ApplicationWindow> pasteTarget() const;
    void identify(const ApplicationWindow& program); // once more is known of it

    void goBack() const;

private:
    QPointer<QWidget> m_ours;
    std::optional<ApplicationWindow> m_program; // none where the user has put it away
};

// For any other window of ours, before it comes: if it has the keyboard when it hides, its owner gets that, or else the
// window of ours that the user came from. Window managers would choose another, and pass over the launcher.
void returnKeyboardFrom(QWidget& window);
