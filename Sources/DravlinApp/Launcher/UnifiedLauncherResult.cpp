#include "Launcher/UnifiedLauncherResult.h"

#include "SDK/ExtensionSDKProtocol.h"

#include <QHash>

using namespace Qt::StringLiterals;

namespace {

QString idOf(const StoredClipboardItem& item) { return "clipboard:"_L1 + item.id; }
QString idOf(const ApplicationSearchMatch& match) { return "application:"_L1 + match.application.id; }
QString idOf(const FileSearchMatch& match) { return "file:"_L1 + match.item.path; }
QString idOf(const QuicklinkMatch& match) { return "quicklink:"_L1 + match.quicklink.id; }
QString idOf(const SnippetMatch& match) { return "snippet:"_L1 + match.snippet.id; }
QString idOf(const WindowLayoutMatch& match) { return "window-layout:"_L1 + match.layout.id; }
QString idOf(const NoteMatch& match) { return "note:"_L1 + match.note.id; }
QString idOf(const WorkspaceSettingMatch& match) { return "setting:"_L1 + match.id; }
QString idOf(const CalculationResult& result) { return "calculation:"_L1 + result.title + u':' + result.value; }
QString idOf(const DeveloperUtilityResult& result)
{
    return "utility:"_L1 + result.title + u':' + QString::number(qHash(result.output));
}
QString idOf(const CommandRequest& request) { return "command:"_L1 + request.command.id.rawValue; }
QString idOf(const SDKEmittedLauncherItem& item)
{
    return "sdk-result:"_L1 + item.sourceCommandID.rawValue + u':' + QString::number(item.ordinal);
}

}

QString UnifiedLauncherResult::id() const
{
    return std::visit([](const auto& kind) { return idOf(kind); }, found);
}

QList<UnifiedLauncherResult> sdkLauncherResults(
    const QList<ExtensionSDKResultV1>& results, const CommandID& sourceCommandID)
{
    constexpr int highestScore = 2000;
    QList<UnifiedLauncherResult> rows;
    for (const ExtensionSDKResultV1& result :
        results.first(std::min(results.size(), ExtensionSDKProtocolV1::maximumResults))) {
        const int ordinal = int(rows.size());
        rows.append({SDKEmittedLauncherItem{sourceCommandID, ordinal, result}, highestScore - ordinal});
    }
    return rows;
}
