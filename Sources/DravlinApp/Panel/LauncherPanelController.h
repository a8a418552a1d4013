#pragma once

#include "Launcher/UnifiedLauncherModel.h"
#include "Panel/LauncherPanel.h"
#include "Panel/ResultActions.h"

struct KeyChord;

// The launcher as the user meets it: it comes to the front, takes the keyboard, does what is asked of it, and gives the
// keyboard back to the window that had it before.
class LauncherPanelController : public QObject {
    Q_OBJECT

public:
    // Without a storage the clipboard history is unavailable and everything else works.
    explicit LauncherPanelController(
        std::shared_ptr<ClipboardStorage> storage, const WorkspacePreferences& preferences = {});

    void show(); // always anew, with an empty search field
    void dismiss();
    void toggle(); // for the launcher's hot key
    void say(const QString& message); // in the status line, and shows the launcher for it

    // For commands from wherever they come: a row, a hot key or the menu in the tray.
    void performCommand(const CommandID& command);

    UnifiedLauncherModel& model() { return m_model; }
    LauncherPanel& panel() { return m_panel; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void rememberActiveWindow();
    bool press(const KeyChord& chord); // answers whether the launcher has a use for it
    void moveSelection(int offset);
    void perform(LauncherAction action, const UnifiedLauncherResult& row);
    void openEmojiPicker();
    void chooseSearchFolders();

    UnifiedLauncherModel m_model;
    ResultActions m_actions;
    LauncherPanel m_panel;
    bool m_isComposing = false; // with an input method
    std::optional<ApplicationWindow> m_previousWindow; // where the user was; never one of ours
};
