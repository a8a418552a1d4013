#include "Settings/DravlinSettingsController.h"

#include <QLayout>

using namespace Qt::StringLiterals;

namespace {

// By DravlinSettingsController::Tab.
constexpr std::pair<QStringView, SettingsPage* (*)(const SettingsTools&)> pages[] = {
    {u"General", generalSettings},
    {u"Clipboard & Files", clipboardFilesSettings},
    {u"Appearance", appearanceSettings},
    {u"Shortcuts", shortcutSettings},
    {u"Privacy & Permissions", permissionSettings},
    {u"Integrations", integrationSettings},
    {u"Updates", updateSettings},
};

}

DravlinSettingsController::DravlinSettingsController(UnifiedLauncherModel& model, LaunchAtLoginService& launchAtLogin,
    const std::function<void(const CommandID&)>& perform)
    : Page({.title = u"Dravlin Settings"_s, .size = {720, 590}, .minimumSize = QSize(640, 500)}),
      m_status(new StatusLine)
{
    const auto performAndRefresh = [this, perform](const CommandID& command) {
        perform(command);
        refresh();
    };
    layout()->setContentsMargins(14, 14, 14, 8); // the pages have margins of their own
    QList<Controls::Tab> tabs;
    for (const auto& [title, make] : pages) {
        m_pages.append(make({model, *m_status, launchAtLogin, performAndRefresh}));
        tabs.append({title.toString(), m_pages.last()});
    }
    m_tabs = add(Controls::tabs(u"Dravlin Settings"_s, tabs));
    add(m_status);
    connect(m_tabs, &QTabWidget::currentChanged, this, [this] { m_status->say({}); }); // it was about the page before
}

void DravlinSettingsController::show(Tab tab)
{
    refresh();
    m_status->say({});
    m_tabs->setCurrentIndex(int(tab));
    present();
    if (QWidget* const page = m_tabs->currentWidget(); page->focusPolicy() != Qt::NoFocus)
        page->setFocus(); // it scrolls, and Page Down does so at once
}

void DravlinSettingsController::refresh()
{
    for (SettingsPage* const page : m_pages)
        page->refresh();
}
