#pragma once

#include "Desktop/FocusedText.h"
#include "Desktop/GlobalHotKeys.h"
#include "Desktop/ShortcutPortal.h"
#include "Panel/LauncherPanelController.h"
#include "Recording/ClipboardOCREnricher.h"
#include "Recording/ClipboardRecorder.h"
#include "Shell/AltKey.h"
#include "Shell/StatusMenu.h"

// All that lives from Dravlin's start to its end. A part that can't start is logged and absent, and the others work.
class ApplicationDelegate {
public:
    enum class Start { byUser, atLogin }; // at login no window opens: nobody asked for one

    ApplicationDelegate(const LauncherServices& services, Start start);

    LauncherPanelController& launcher() { return m_launcher; }
    // The user starts Dravlin while it runs. At login, it may not have asked the desktop for its keys.
    void startAgain();

private:
    void awaitClipboardHistory();
    void keepClipboardHistory(const std::shared_ptr<ClipboardStorage>& history);
    void listAnew(LauncherSource source);
    void listNewsOf(const auto& store, const QList<LauncherSource>& sources);
    QStringList registerHotKeys(Start start); // gives what people read about those that can't be had
    void askDesktopForHotKeys();
    void tellOfHotKeys(const QStringList& refusals, Start start);
    bool tellInLauncher(const QString& message, Start start);
    void welcome(Start start);

    LauncherPanelController m_launcher;
    AltKey m_altKey{[this] { m_launcher.toggle(); }};
    Background::Task m_openingOfHistory;
    std::unique_ptr<ClipboardOCREnricher> m_enricher;
    std::unique_ptr<ClipboardRecorder> m_recorder;
    std::unique_ptr<GlobalHotKeys> m_hotKeys;
    QList<ShortcutPortal::Shortcut> m_shortcuts;
    std::unique_ptr<ShortcutPortal> m_shortcutPortal; // on Wayland alone
    std::optional<FocusedText> m_focusedText; // likewise
    std::optional<StatusMenu> m_statusMenu; // once it is known where the desktop shows it
};
