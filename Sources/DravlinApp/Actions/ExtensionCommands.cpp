#include "Actions/CommandTables.h"

#include "Actions/Attempt.h"
#include "Actions/Delivery.h"
#include "Catalogs/ExtensionCatalog.h"
#include "Catalogs/ExtensionHostClient.h"
#include "ExtensionManager/SDKExtensionManagerController.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "System/Launch.h"

using namespace Qt::StringLiterals;

namespace {

const QString withoutSupport = u"Extension support is unavailable."_s;

QString outcomeText(const ExtensionInvocationResult& result)
{
    const std::optional<QString>& message = result.response.message;
    switch (result.response.status) {
    case ExtensionExecutionStatus::success:
        return u"Extension completed"_s;
    case ExtensionExecutionStatus::failed:
        return result.quarantined ? u"Extension failed repeatedly and was quarantined"_s
                                  : message.value_or(u"Extension failed"_s);
    case ExtensionExecutionStatus::timedOut:
        return result.quarantined ? u"Extension timed out repeatedly and was quarantined"_s
                                  : u"Extension command timed out"_s;
    case ExtensionExecutionStatus::rejected:
        return message.value_or(u"Extension request was rejected"_s);
    }
    Q_UNREACHABLE();
}

void copyOutput(LauncherContext& launcher, const ExtensionHostResponse& response)
{
    const QString output = response.output.trimmed();
    if (output.isEmpty())
        return;
    const QString copied =
        response.outputTruncated ? u"Extension output copied (truncated)"_s : u"Extension output copied"_s;
    copyToClipboard(launcher,
        Delivery::of(ClipboardCopyBackText{output, {}}, u"Extension completed, but output could not be copied."_s),
        [&launcher, copied] { launcher.model().setStatusMessage(copied); });
}

void runExtensionCommand(LauncherContext& launcher, const CommandRequest& request)
{
    const auto client = launcher.services().extensionHostClient;
    if (!client)
        return launcher.say(u"Extension host is unavailable."_s);
    const auto run = [client, request] { return client->run(request.command.id, request.argument); };
    const auto report = [&launcher](const ExtensionInvocationResult& result) {
        launcher.model().refreshAndSay(outcomeText(result));
        if (result.response.status == ExtensionExecutionStatus::success)
            copyOutput(launcher, result.response);
    };
    attempt(launcher.model(), u"Extension host could not run the command."_s, run, report);
}

void reloadExtensions(LauncherContext& launcher, const CommandRequest&)
{
    const auto catalog = launcher.services().extensionCatalog;
    if (!catalog)
        return launcher.say(withoutSupport);
    const auto reload = [catalog] {
        catalog->paths().prepare(); // without its folder, the catalog would only seem empty
        return catalog->reload().commands.size();
    };
    UnifiedLauncherModel& model = launcher.model();
    attempt(model, withoutSupport, reload, [&model](qsizetype count) {
        model.setScopePrefix(u"ext: "_s);
        model.setStatusMessage(u"Loaded %1 extension command%2 · SDK 0"_s.arg(count).arg(count == 1 ? ""_L1 : "s"_L1));
    });
}

void clearExtensionQuarantine(LauncherContext& launcher, const CommandRequest&)
{
    const auto catalog = launcher.services().extensionCatalog;
    if (!catalog)
        return;
    UnifiedLauncherModel& model = launcher.model();
    const auto clear = [catalog] { catalog->clearQuarantine(); };
    attempt(model, withoutSupport, clear, [&model] { model.refreshAndSay(u"Extension quarantine cleared"_s); });
}

void openSDKExtensionManager(LauncherContext& launcher, const CommandRequest&)
{
    const auto catalog = launcher.services().sdkExtensionCatalog;
    if (!catalog)
        return launcher.say(u"Extensions are unavailable."_s);
    launcher.prepareForDedicatedToolWindow();
    launcher.kept<SDKExtensionManagerController>("extensions"_L1, catalog).show();
    launcher.model().setStatusMessage(u"Extensions opened"_s);
}

void openExtensionsFolder(LauncherContext& launcher, const CommandRequest&)
{
    const auto open = [] {
        const auto paths = ExtensionCatalogPaths::applicationSupport();
        paths.prepare();
        Launch::file(paths.extensionsPath);
    };
    UnifiedLauncherModel& model = launcher.model();
    attempt(model, u"Could not open the Extensions folder."_s, open,
        [&model] { model.setStatusMessage(u"Extensions folder opened"_s); });
}

}

CommandTable extensionCommands()
{
    return {
        {"extensions.manage"_L1, openSDKExtensionManager},
        {"extensions.open-folder"_L1, openExtensionsFolder},
        {"extensions.reload"_L1, reloadExtensions},
        {"extensions.clear-quarantine"_L1, clearExtensionQuarantine},
        {ExtensionManifestValidator::commandPrefix, runExtensionCommand},
        {"sdk."_L1, [](auto& launcher, auto&) { launcher.say(u"SDK extension host is unavailable."_s); }},
    };
}
