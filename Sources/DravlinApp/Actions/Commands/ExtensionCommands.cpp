#include "Actions/CommandTables.h"

#include "Actions/Attempt.h"
#include "Actions/Delivery.h"
#include "Applications/Launch.h"
#include "Catalogs/ExtensionCatalog.h"
#include "Catalogs/ExtensionFolders.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "ExtensionManager/SDKExtensionManagerController.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "Hosts/ExtensionHostClient.h"
#include "Hosts/SDKExtensionHostClient.h"
#include "Launcher/Unavailable.h"
#include "Launcher/UnifiedLauncherResult.h"
#include "SDK/ExtensionSDKProtocol.h"
#include "Text/Characters.h"
#include "Text/Words.h"

#include <map>

using namespace Qt::StringLiterals;

namespace {

const QString running = u"Extension is running…"_s;

const QString wayOut = u". “Clear Extension Quarantine” brings it back."_s;

template <typename Response>
QString failureText(const HostClientResult<Response>& result, const QString& kind, const QString& timedOut)
{
    const std::optional<QString>& message = result.response.message;
    switch (result.response.status) {
    case ExtensionExecutionStatus::failed:
        return result.quarantined ? kind + " failed repeatedly and was quarantined"_L1 + wayOut
                                  : message.value_or(kind + " failed"_L1);
    case ExtensionExecutionStatus::timedOut:
        return result.quarantined ? kind + " timed out repeatedly and was quarantined"_L1 + wayOut : timedOut;
    case ExtensionExecutionStatus::rejected:
        return message.value_or(kind + " request was rejected"_L1)
            + (result.quarantined ? wayOut.sliced(1) : QString());
    case ExtensionExecutionStatus::success:
        break;
    }
    Q_UNREACHABLE();
}

// Programs tell last why they fail, and some interpreters add where it was.
QString reasonIn(const QString& errors)
{
    const QStringList lines = errors.split(u'\n', Qt::SkipEmptyParts);
    const auto named =
        std::find_if(lines.rbegin(), lines.rend(), [](const QString& line) { return line.contains(": "_L1); });
    constexpr qsizetype roomBehindTheFailure = 200;
    const QString reason = named == lines.rend() ? lines.value(lines.size() - 1) : *named;
    return Characters::first(reason, roomBehindTheFailure).simplified();
}

QString failureText(const ExtensionInvocationResult& result)
{
    const QString failure = failureText(result, u"Extension"_s, u"Extension command timed out"_s);
    const QString reason = reasonIn(result.response.errorOutput);
    return reason.isEmpty() ? failure : failure + (failure.endsWith(u'.') ? u" "_s : u". "_s) + reason;
}

// What is refused or quarantined keeps its row until the next search. Else one more Return would open what stood below.
void refreshUnlessRefused(UnifiedLauncherModel& model, const auto& result)
{
    if (!result.quarantined && result.response.status != ExtensionExecutionStatus::rejected)
        model.refresh();
}

void copyOutput(const Errand& errand, const ExtensionHostResponse& response)
{
    const QString output = response.output.trimmed();
    if (output.isEmpty())
        return;
    const QString copied =
        response.outputTruncated ? u"Extension output copied (truncated)"_s : u"Extension output copied"_s;
    copyToClipboard(errand,
        Delivery::of(ClipboardCopyBackText{output, {}}, u"Extension completed, but output could not be copied."_s),
        [errand, copied] { errand.tell(copied); });
}

// Commands run beside each other. Whoever has gone on to something else hears which one it was.
void tellFailure(const Errand& errand, const CommandDescriptor& command, const QString& failure)
{
    errand.tell(errand.isOver() ? command.title + ": "_L1 + failure : failure);
}

void runExtensionCommand(LauncherContext& launcher, const CommandRequest& request)
{
    const Errand errand = launcher.errand();
    const auto client = launcher.services().extensionHostClient;
    if (!client)
        return errand.tell(u"Extension host is unavailable."_s);
    const auto run = [client, request] {
        return client->run(request.command.id, request.argument, Background::quitting());
    };
    errand.announce(running);
    const auto report = [errand, command = request.command](const ExtensionInvocationResult& result) {
        refreshUnlessRefused(errand.model(), result);
        if (result.response.failure())
            return tellFailure(errand, command, failureText(result));
        errand.mention(u"Extension completed"_s);
        copyOutput(errand, result.response);
    };
    attempt(errand, u"Extension host could not run the command."_s, run, report);
}

void showAnswer(const Errand& errand, const CommandDescriptor& command, const SDKExtensionInvocationResult& result)
{
    const auto& answer = result.response.response;
    if (!answer) {
        const auto timedOut = u"SDK extension timed out"_s;
        refreshUnlessRefused(errand.model(), result);
        return tellFailure(errand, command, failureText(result, u"SDK extension"_s, timedOut));
    }
    if (answer->status == ExtensionSDKInvocationStatus::error)
        return errand.tell(answer->message.value());
    const qsizetype count = answer->results.size();
    const QString status = count == 0 ? u"SDK extension completed with no results"_s
                                      : "SDK extension emitted "_L1 + counted(count, u"result"_s);
    if (!errand.present(sdkLauncherResults(answer->results, command.id), status)) // the rows have no place any more
        errand.tell(count == 0 ? status : answer->results.first().title);
}

void runSDKExtensionCommand(LauncherContext& launcher, const CommandRequest& request)
{
    const Errand errand = launcher.errand();
    const auto client = launcher.services().sdkExtensionHostClient;
    if (!client)
        return errand.tell(u"SDK extension host is unavailable."_s);
    const auto run = [client, request](
                         std::stop_token stop) { return client->run(request.command.id, request.argument, stop); };
    errand.announce(running);
    const auto report = [errand, command = request.command](
                            const SDKExtensionInvocationResult& result) { showAnswer(errand, command, result); };
    // It can do nothing but answer, so the command's next run calls it off, and so does quitting.
    launcher.kept<std::map<QString, Background::Task>>("sdk.runs"_L1)[request.command.id.rawValue] =
        attemptUntilStopped(errand, u"SDK extension host could not run the command."_s, run, report);
}

// Gives how many commands there are now, and adds the extensions that are left out. Without its folder, a catalog would
// only seem empty.
template <typename Catalog>
qsizetype reload(const std::shared_ptr<Catalog>& catalog, QStringList& leftOut)
{
    if (!catalog)
        return 0;
    catalog->paths().prepare();
    const auto snapshot = catalog->reload();
    leftOut += snapshot.leftOut;
    for (const QString& id : snapshot.quarantinedExtensionIDs)
        leftOut.append(id + ": in quarantine"_L1);
    return snapshot.commands.size();
}

void reloadExtensions(LauncherContext& launcher, const CommandRequest&)
{
    const Errand errand = launcher.errand();
    const auto scripts = launcher.services().extensionCatalog;
    const auto sdk = launcher.services().sdkExtensionCatalog;
    if (!scripts && !sdk)
        return errand.tell(Unavailable::extensions);
    const auto work = [scripts, sdk] {
        QStringList leftOut;
        const qsizetype scriptCommands = reload(scripts, leftOut);
        const qsizetype sdkCommands = reload(sdk, leftOut);
        const qsizetype count = scriptCommands + sdkCommands;
        for (const QString& extension : leftOut) // the status has no room for all
            qWarning("Left out of the extensions: %s", qUtf8Printable(extension));
        return u"Loaded %1 · SDK %2"_s.arg(counted(count, u"extension command"_s), QString::number(sdkCommands))
            + (leftOut.isEmpty() ? QString() : u" · Left out "_s + shortened(leftOut));
    };
    const auto report = [errand](const QString& status) {
        errand.leadTo(u"ext: "_s);
        errand.mention(status);
    };
    attempt(errand, Unavailable::extensions, work, report);
}

void clearExtensionQuarantine(LauncherContext& launcher, const CommandRequest&)
{
    const auto scripts = launcher.services().extensionCatalog;
    const auto sdk = launcher.services().sdkExtensionCatalog;
    if (!scripts && !sdk)
        return;
    const auto clear = [scripts, sdk] {
        if (scripts)
            scripts->clearQuarantine();
        if (sdk)
            sdk->clearQuarantine();
    };
    const Errand errand = launcher.errand();
    const auto report = [errand] {
        errand.model().refresh();
        errand.mention(u"Extension quarantine cleared"_s);
    };
    attempt(errand, Unavailable::extensions, clear, report);
}

void openSDKExtensionManager(LauncherContext& launcher, const CommandRequest&)
{
    const auto catalog = launcher.services().sdkExtensionCatalog;
    if (!catalog)
        return launcher.errand().tell(u"Extensions are unavailable."_s);
    launcher.prepareForDedicatedToolWindow();
    launcher.kept<SDKExtensionManagerController>("extensions"_L1, catalog, launcher.services().extensionCatalog).show();
    launcher.errand().mention(u"Extensions opened"_s);
}

void openExtensionsFolder(LauncherContext& launcher, const CommandRequest&)
{
    const auto open = [] {
        const auto paths = ExtensionCatalogPaths::applicationSupport();
        paths.prepare();
        Launch::file(paths.extensionsPath);
    };
    const Errand errand = launcher.errand();
    const auto uncover = [errand] {
        errand.mention(u"Extensions folder opened"_s);
        errand.hide();
    };
    attempt(errand, u"Could not open the Extensions folder."_s, open, uncover);
}

}

CommandTable extensionCommands()
{
    return {
        {"extensions.manage"_L1, openSDKExtensionManager, "Manage Extensions",
            "Review installed extensions, status, and local import", "shippingbox",
            "extension, manage, import, enable, disable", "extensions, extension manager", {"open", "Open"}},
        {"extensions.open-folder"_L1, openExtensionsFolder, "Open Extensions Folder",
            "Open the local folder for Dravlin extension manifests and scripts", "folder.badge.gearshape",
            "extension, script, folder, developer", "extensions folder, scripts folder", {"open", "Open"}},
        {"extensions.reload"_L1, reloadExtensions, "Reload Extensions", "Rescan bounded local extension manifests",
            "arrow.clockwise", "extension, script, reload, refresh", "refresh extensions", {"run", "Reload"}},
        {"extensions.clear-quarantine"_L1, clearExtensionQuarantine, "Clear Extension Quarantine",
            "Re-enable extensions temporarily disabled after repeated failures", "shield.slash",
            "extension, quarantine, failure, reset", "reset extensions", {"run", "Clear"}},
        {ExtensionManifestValidator::commandPrefix, runExtensionCommand},
        {ExtensionSDKProtocolV1::commandPrefix, runSDKExtensionCommand},
    };
}
