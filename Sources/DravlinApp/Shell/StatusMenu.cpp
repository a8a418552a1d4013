#include "Shell/StatusMenu.h"

#include "Panel/LauncherPanelController.h"

#include <QGuiApplication>

using namespace Qt::StringLiterals;

StatusMenu::StatusMenu(LauncherPanelController& launcher) : m_icon(QGuiApplication::windowIcon())
{
    m_menu.addAction(u"Open Launcher"_s, &launcher, &LauncherPanelController::show);
    m_menu.addSeparator();
    m_menu.addAction(u"Quit Dravlin"_s, qGuiApp, &QCoreApplication::quit);

    m_icon.setContextMenu(&m_menu);
    m_icon.setToolTip(u"Dravlin"_s);
    QObject::connect(&m_icon, &QSystemTrayIcon::activated, &launcher, [&](QSystemTrayIcon::ActivationReason reason) {
        if (reason == QSystemTrayIcon::Trigger)
            launcher.toggle();
    });
    m_icon.show();
}

bool StatusMenu::tell(const QString& message)
{
    if (!QSystemTrayIcon::isSystemTrayAvailable() || !QSystemTrayIcon::supportsMessages())
        return false;
    m_icon.showMessage(u"Dravlin"_s, message, m_icon.icon());
    return true;
}
