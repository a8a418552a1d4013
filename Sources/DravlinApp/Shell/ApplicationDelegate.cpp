#include "Shell/ApplicationDelegate.h"

#include "Commands/DravlinShortcutCatalog.h"
#include "DesktopWords.h"
#include "Shell/ClipboardHistory.h"
#include "Shell/LifecycleLog.h"

#include <map>

using namespace Qt::StringLiterals;

namespace {

// What start() makes, or null after an entry in the log.
template <typename Start>
auto startOrLog(const char* failure, Start start) -> decltype(start())
{
    try {
        return start();
    } catch (const std::exception& error) {
        qCCritical(lifecycle, "%s: %s", failure, error.what());
        return nullptr;
    }
}

}

ApplicationDelegate::ApplicationDelegate()
    : m_history(startOrLog("Clipboard history initialization failed", openClipboardHistory)), m_launcher(m_history),
      m_statusMenu(m_launcher)
{
    if (m_history) {
        m_recorder = startOrLog("New copies are not recorded",
            [this] { return std::make_unique<ClipboardRecorder>(m_history, Pasteboard::general()); });
    }
    registerHotKeys();
}

void ApplicationDelegate::registerHotKeys()
{
    // By their names in the shortcut guide.
    const std::map<QString, std::function<void()>> actions = {
        {u"global.launcher"_s, [this] { m_launcher.toggle(); }},
    };
    m_hotKeys = startOrLog("There are no global hot keys", [] { return std::make_unique<GlobalHotKeys>(); });
    QStringList refusals;
    for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::all()) {
        const auto action = actions.find(shortcut.id);
        if (action == actions.end() || !m_hotKeys)
            continue;
        try {
            m_hotKeys->add(shortcut.keys, action->second);
        } catch (const Error<HotKeyError>& error) {
            qCWarning(lifecycle, "%s", error.what());
            refusals.append(desktopWords(QString::fromUtf8(error.what())));
        }
    }
    if (!refusals.isEmpty())
        tell(refusals.join(u' ') + " Your desktop's keyboard settings can start Dravlin, which shows the launcher."_L1);
}

void ApplicationDelegate::tell(const QString& message)
{
    if (m_statusMenu.tell(message))
        return;
    m_launcher.show();
    m_launcher.model().setStatusMessage(message);
}
