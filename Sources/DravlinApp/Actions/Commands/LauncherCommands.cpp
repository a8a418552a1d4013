#include "Actions/CommandTables.h"

#include "Actions/Attempt.h"
#include "Actions/CommandDispatch.h"
#include "Actions/Delivery.h"
#include "Applications/Launch.h"
#include "Editors/SearchFolderDialog.h"
#include "Integrations/AccessibilityAutoPasteService.h"
#include "Integrations/LaunchAtLoginService.h"
#include "Launcher/SearchFolders.h"
#include "Look/Windows.h"
#include "Settings/AboutPanelController.h"
#include "Settings/DravlinSettingsController.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace {

template <DravlinSettingsController::Tab tab>
void openSettingsWindow(LauncherContext& launcher, const CommandRequest&)
{
    launcher.prepareForDedicatedToolWindow();
    const auto perform = [&launcher](const CommandID& command) { performCommand(launcher, command); };
    launcher.kept<DravlinSettingsController>("settings"_L1, launcher.model(), LaunchAtLoginService::shared(), perform)
        .show(tab);
}

// The desktops have no page for what Dravlin needs, so their settings open as a whole.
void openDesktopSettings(LauncherContext& launcher, const CommandRequest&)
{
    const Errand errand = launcher.errand();
    attempt(errand, u"Settings could not be opened."_s, Launch::desktopSettings, [errand] { errand.hide(); });
}

void showAbout(LauncherContext& launcher, const CommandRequest&)
{
    launcher.errand().hide();
    auto& about = launcher.kept<QPointer<Alert>>("about"_L1);
    if (about)
        presentWindow(*about);
    else
        about = AboutPanelController::show();
}

void chooseFileSearchLocation(LauncherContext& launcher, const CommandRequest&)
{
    UnifiedLauncherModel& model = launcher.model();
    SearchFolderDialog::open(&launcher.window(),
        u"Choose a folder or volume Dravlin may index for fast deep file search."_s,
        [&model](const QStringList& folders) { addFileSearchRoots(model, folders); });
}

void updateFileIndex(LauncherContext& launcher, const CommandRequest&) { refreshFileIndex(launcher.model()); }

void openEmojiPicker(LauncherContext& launcher, const CommandRequest&)
{
    using Outcome = AccessibilityAutoPasteService::Outcome;
    const auto work = [target = whereToPaste(launcher)](
                          std::stop_token) { return AccessibilityAutoPasteService::openCharacterViewer(target); };
    const auto report = [errand = launcher.errand()](std::future<Outcome> opened) {
        const Outcome outcome = opened.get();
        if (errand.isOver())
            return;
        if (outcome == Outcome::success)
            return errand.hide();
        errand.comeBack(); // the other window may have got it already
        errand.tell(outcome == Outcome::notTrusted
                ? u"Emoji & Symbols needs an X server with the XTEST extension and a window manager."_s
                : u"Could not open Emoji & Symbols. It needs an application such as GNOME Characters."_s);
    };
    Background::run(&launcher.model(), Background::Kind::longWait, work, report).letFinish();
}

void quit(LauncherContext&, const CommandRequest&) { QCoreApplication::quit(); }

}

CommandTable launcherCommands()
{
    using enum DravlinSettingsController::Tab;
    return {
        {"launcher.open-settings"_L1, openSettingsWindow<general>, "Open Settings", "Configure Dravlin", "gearshape",
            "preferences, configuration", "settings, prefs", {"open", "Open"}},
        {"launcher.open-shortcuts"_L1, openSettingsWindow<shortcuts>, "Keyboard Shortcuts",
            "Open the complete Dravlin shortcut guide", "keyboard", "shortcuts, hotkeys, keyboard, keys",
            "shortcuts, hotkeys, keyboard shortcuts", {"open", "Open"}},
        {"launcher.emoji-picker"_L1, openEmojiPicker, "Emoji & Symbols", "Open the full macOS emoji library",
            "face.smiling", "emoji, emojis, symbols, characters", "emoji, emojis", {"open", "Open"}},
        {"launcher.add-search-folder"_L1, chooseFileSearchLocation, "Add File Search Location",
            "Choose folders or mounted volumes for local Files search", "folder.badge.plus",
            "files, folders, search, index, volume, path, locations",
            "add folder, search folder, add search path, add volume", {"open", "Choose Location"}},
        {"launcher.manage-search-locations"_L1, openSettingsWindow<clipboardFiles>, "Manage File Search Locations",
            "Add, remove, or refresh folders and volumes used by Files search", "folder.badge.gearshape",
            "files, folders, search, index, volume, path, locations, settings",
            "search locations, file paths, search roots", {"open", "Open Settings"}},
        {"launcher.refresh-file-index"_L1, updateFileIndex, "Refresh File Index",
            "Refresh Dravlin's local index for added search folders", "arrow.clockwise",
            "files, folders, search, reindex, refresh", "reindex, refresh files", {"run", "Refresh"}},
        {"launcher.open-accessibility"_L1, openDesktopSettings, "Accessibility Settings",
            "Open macOS Accessibility privacy settings for Instant Paste", "accessibility",
            "paste, permission, privacy, access", "accessibility, paste permission", {"open", "Open Settings"}},
        {"launcher.show-about"_L1, showAbout, "About Dravlin", "Ownership, privacy, and product information",
            "info.circle", "version, about", "about", {"open", "Open"}},
        {"launcher.open-permissions"_L1, openSettingsWindow<permissions>},
    };
}

// By itself, since it stands last in the list.
CommandTable quitCommand()
{
    return {
        {"launcher.quit"_L1, quit, "Quit Dravlin", {}, "power", "exit, close", "quit", {"run", "Run", "↩"}},
    };
}
