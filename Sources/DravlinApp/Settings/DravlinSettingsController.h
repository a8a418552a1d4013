#pragma once

#include "Settings/SettingsPages.h"

// The one window in which Dravlin is set up. Each change counts at once, and changes that are made elsewhere show here.
class DravlinSettingsController final : public Page {
public:
    enum class Tab { general, clipboardFiles, appearance, shortcuts, permissions, integrations, updates };

    DravlinSettingsController(UnifiedLauncherModel& model, LaunchAtLoginService& launchAtLogin,
        const std::function<void(const CommandID&)>& perform);

    void show(Tab tab);

private:
    void refresh();

    StatusLine* const m_status;
    QList<SettingsPage*> m_pages; // by Tab
    QTabWidget* m_tabs;
};
