#pragma once

#include <QMenu>
#include <QSystemTrayIcon>

class LauncherPanelController;

// Dravlin's icon beside the clock: a click shows or hides the launcher, and its menu opens the other windows.
class StatusMenu {
public:
    explicit StatusMenu(LauncherPanelController& launcher);

    // Shows a message beside the icon. Answers false where the desktop has no place for either.
    bool tell(const QString& message);

private:
    QMenu m_menu;
    QSystemTrayIcon m_icon;
};
