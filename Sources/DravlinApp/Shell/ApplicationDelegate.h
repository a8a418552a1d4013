#pragma once

#include "Desktop/GlobalHotKeys.h"
#include "Integrations/ClipboardOCREnricher.h"
#include "Integrations/ClipboardRecorder.h"
#include "Panel/LauncherPanelController.h"
#include "Shell/StatusMenu.h"

// All that lives from Dravlin's start to its end. A part that can't start is logged and absent, and the others work.
class ApplicationDelegate {
public:
    explicit ApplicationDelegate(const LauncherServices& services);

    LauncherPanelController& launcher() { return m_launcher; }

private:
    void keepClipboardHistory(const std::shared_ptr<ClipboardStorage>& history);
    void listClipboardAnew();
    void registerHotKeys();

    LauncherPanelController m_launcher;
    std::unique_ptr<ClipboardOCREnricher> m_enricher;
    std::unique_ptr<ClipboardRecorder> m_recorder;
    std::unique_ptr<GlobalHotKeys> m_hotKeys;
    StatusMenu m_statusMenu;
};
