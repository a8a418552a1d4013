#pragma once

#include <QMenu>
#include <QSystemTrayIcon>

class LauncherPanelController;

// Dravlin's icon beside the clock: a click shows or hides the launcher, and its menu opens the other windows.
class StatusMenu {
public:
    explicit StatusMenu(LauncherPanelController& launcher);

private:
    QMenu m_menu;
    QSystemTrayIcon m_icon;
};
