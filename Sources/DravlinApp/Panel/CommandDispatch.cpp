#include "Panel/LauncherPanelController.h"

#include <QCoreApplication>

#include <algorithm>
#include <iterator>

using namespace Qt::StringLiterals;

// What each command does. One whose service is absent says so, and one that isn't listed isn't available yet.
void LauncherPanelController::performCommand(const CommandID& command)
{
    const auto saying = [this](const QString& message) { return [this, message] { say(message); }; };
    const auto withoutAI = saying(u"AI is unavailable. Configure an AI provider first."_s);
    const auto withoutWorkflows = saying(u"Workflow storage is unavailable."_s);
    const auto withoutProductivity = saying(u"Productivity storage is unavailable."_s);
    const auto withoutExtensions = saying(u"Extension support is unavailable."_s);

    // An entry that ends in a dot stands for a whole family of commands.
    const std::pair<QLatin1StringView, std::function<void()>> entries[] = {
        {"launcher.emoji-picker"_L1, [this] { openEmojiPicker(); }},
        {"launcher.add-search-folder"_L1, [this] { chooseSearchFolders(); }},
        {"launcher.refresh-file-index"_L1, [this] { m_model.refreshFileIndex(); }},
        {"launcher.quit"_L1, [] { QCoreApplication::quit(); }},
        {"ai.configure-providers"_L1, saying(u"AI provider settings are unavailable."_s)},
        {"ai.ask"_L1, withoutAI},
        {"ai.chat"_L1, withoutAI},
        {"ai.agent"_L1, withoutAI},
        {"ai.translate"_L1, withoutAI},
        {"workflow.manage"_L1, withoutWorkflows},
        {"workflow.cancel"_L1, saying(u"No workflow is currently running."_s)},
        {"workflow.run."_L1, withoutWorkflows},
        {"notes.add"_L1, saying(u"Notes storage is unavailable."_s)},
        {"workspace.export"_L1, saying(u"User-data export is unavailable."_s)},
        {"workspace.import"_L1, saying(u"User-data import is unavailable."_s)},
        {"productivity.add-quicklink"_L1, withoutProductivity},
        {"productivity.add-snippet"_L1, withoutProductivity},
        {"productivity.export"_L1, withoutProductivity},
        {"productivity.import"_L1, withoutProductivity},
        {"window.save-layout"_L1, saying(u"Window layout storage is unavailable."_s)},
        {"extensions.manage"_L1, saying(u"Extensions are unavailable."_s)},
        {"extensions.reload"_L1, withoutExtensions},
        {"extensions.clear-quarantine"_L1, withoutExtensions},
        {"extension."_L1, saying(u"Extension host is unavailable."_s)},
        {"sdk."_L1, saying(u"SDK extension host is unavailable."_s)},
    };
    const QString& id = command.rawValue;
    const auto entry = std::find_if(std::begin(entries), std::end(entries), [&id](const auto& candidate) {
        return candidate.first.endsWith(u'.') ? id.startsWith(candidate.first) : id == candidate.first;
    });
    if (entry != std::end(entries))
        entry->second();
    else
        say(u"This action is not available yet."_s);
}
