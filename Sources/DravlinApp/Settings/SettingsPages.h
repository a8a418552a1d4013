#pragma once

#include "Commands/CommandDescriptor.h"
#include "Look/Page.h"
#include "Settings/PreferenceControls.h"

class LaunchAtLoginService;

// What the pages of the settings window work with.
struct SettingsTools {
    UnifiedLauncherModel& model;
    StatusLine& status; // below all pages
    LaunchAtLoginService& launchAtLogin;
    std::function<void(const CommandID&)> perform; // as from the tray; then all pages show how things stand

    PreferenceControls preferenceControls() const { return {model, status}; }
};

class SettingsPage : public Section {
public:
    using Section::Section;
    // Shows how things stand that change without the window.
    virtual void refresh() { }
};

SettingsPage* generalSettings(const SettingsTools& tools);
SettingsPage* clipboardFilesSettings(const SettingsTools& tools);
SettingsPage* appearanceSettings(const SettingsTools& tools);
SettingsPage* shortcutSettings(const SettingsTools& tools);
SettingsPage* permissionSettings(const SettingsTools& tools);
SettingsPage* integrationSettings(const SettingsTools& tools);
SettingsPage* updateSettings(const SettingsTools& tools);
