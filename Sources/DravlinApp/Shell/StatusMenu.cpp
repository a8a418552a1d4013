#include "Shell/StatusMenu.h"

#include "Actions/CommandDispatch.h"
#include "Look/Label.h"
#include "Panel/LauncherPanelController.h"
#include "Shell/Welcome.h"

#include <QApplication>
#include <QDeadlineTimer>

using namespace Qt::StringLiterals;

namespace {

struct Entry {
    QStringView title; // none is a line
    QLatin1StringView command;
};

constexpr Entry entries[] = {
    {u"AI Chat", "ai.chat"_L1},
    {u"Ask AI…", "ai.ask"_L1},
    {u"AI Agent Planner", "ai.agent"_L1},
    {u"Translate", "ai.translate.hot-key"_L1},
    {u"Dictation", "ai.dictate"_L1},
    {u"Screen Context", "ai.screen-context.hot-key"_L1},
    {},
    {u"Workflows", "workflow.manage"_L1},
    {u"Calendar", "calendar.open"_L1},
    {u"Contacts", "contacts.open"_L1},
    {u"Extensions", "extensions.manage"_L1},
    {},
    {u"Settings…", "launcher.open-settings"_L1},
    {u"Keyboard Shortcuts…", "launcher.open-shortcuts"_L1},
    {u"Privacy & Permissions…", "launcher.open-permissions"_L1},
    {u"Updates…", "updates.open"_L1},
    {},
    {u"About Dravlin…", "launcher.show-about"_L1},
};

}

StatusMenu::StatusMenu(LauncherPanelController& launcher) : m_icon(QIcon(u":/com.quenzel.dravlin-tray.svg"_s))
{
    m_menu.addAction(u"Open Launcher"_s, &launcher, &LauncherPanelController::show);
    m_menu.addSeparator();
    for (const Entry& entry : entries) {
        if (entry.title.isEmpty()) {
            m_menu.addSeparator();
        } else {
            m_menu.addAction(verbatim(entry.title.toString()), &launcher,
                [&launcher, command = entry.command] { performCommand(launcher, CommandID{command}); });
        }
    }
    m_menu.addAction(u"Welcome to Dravlin…"_s, &launcher, [&launcher] { showWelcome(launcher); });
    m_menu.addSeparator();
    m_menu.addAction(
        u"Quit Dravlin"_s, &launcher, [&launcher] { performCommand(launcher, CommandID{u"launcher.quit"_s}); });

    m_icon.setContextMenu(&m_menu);
    m_icon.setToolTip(u"Dravlin"_s);
    // Whoever clicks twice wants it open, too, unless they have closed it in between.
    const auto click = [&launcher, pause = QDeadlineTimer(), wasOpen = false](auto reason) mutable {
        if (reason != QSystemTrayIcon::Trigger)
            return;
        const bool isSecond = !pause.hasExpired() && launcher.window().isVisible() == wasOpen;
        if (!isSecond)
            launcher.toggle();
        wasOpen = launcher.window().isVisible();
        pause.setRemainingTime(QApplication::doubleClickInterval());
    };
    QObject::connect(&m_icon, &QSystemTrayIcon::activated, &launcher, click);
    m_icon.show();
}
