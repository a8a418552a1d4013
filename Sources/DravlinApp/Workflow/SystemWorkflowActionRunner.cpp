#include "Workflow/SystemWorkflowActionRunner.h"

#include "Applications/DesktopFiles.h"
#include "Applications/Launch.h"
#include "Background/Pause.h"
#include "Base/Reason.h"
#include "Integrations/WindowManagementService.h"
#include "Recording/SystemClipboardCopyBackService.h"
#include "Search/Paths.h"
#include "System/MountedDisks.h"
#include "Wayland/WaylandDesktop.h"
#include "Workflows/WorkflowArgumentPolicy.h"

using namespace Qt::StringLiterals;
using enum WorkflowActionError;

namespace {

using Arguments = QMap<QString, QString>;

// The argument if it keeps the rule.
QString checked(
    const Arguments& arguments, const QString& key, bool (*isValid)(const QString&), WorkflowActionError otherwise)
{
    const QString value = arguments.value(key);
    if (!isValid(value))
        throw Error(otherwise);
    return value;
}

void attempt(const std::function<void()>& act, WorkflowActionError otherwise)
{
    try {
        act();
    } catch (const std::exception& error) {
        qWarning("A step of a workflow failed: %s", qUtf8Printable(errorName(error)));
        throw ErrorWithReason(otherwise, {}, errorSentence(error, {}));
    }
}

QString wait(const Arguments& arguments, std::stop_token stop)
{
    const auto milliseconds = WorkflowArgumentPolicy::waitMilliseconds(arguments.value(u"milliseconds"_s));
    if (!milliseconds)
        throw Error(invalidWait);
    if (!pause(std::chrono::milliseconds(*milliseconds), stop))
        throw Error(WorkflowExecutionError::cancelled);
    return u"Wait completed"_s;
}

QString copyText(const Arguments& arguments, std::stop_token)
{
    const auto text = arguments.constFind(u"text"_s);
    if (text == arguments.constEnd())
        throw Error(unsupportedAction);
    const ClipboardCopyBackPayload payload{{}, ClipboardCopyBackText{*text, {}}};
    attempt([&] { SystemClipboardCopyBackService(Pasteboard::general()).write(payload); }, pasteboardWriteFailed);
    return u"Text copied"_s;
}

QString openURL(const Arguments& arguments, std::stop_token)
{
    const auto address = WorkflowArgumentPolicy::webAddress(arguments.value(u"url"_s));
    if (!address)
        throw Error(invalidURL);
    attempt([&] { Launch::address(*address); }, openURLFailed);
    return u"URL opened"_s;
}

QString launch(const Arguments& arguments, std::stop_token)
{
    const QString identifier = checked(arguments, u"bundleIdentifier"_s,
        WorkflowArgumentPolicy::isValidBundleIdentifier, invalidApplicationIdentifier);
    attempt([&] { Launch::application(identifier); }, applicationLaunchFailed);
    return u"Application launched"_s;
}

// Without any link in it, since links may lead out of the home folder.
QString pathInHome(const Arguments& arguments)
{
    const QString path =
        checked(arguments, u"path"_s, WorkflowArgumentPolicy::isValidHomeRelativePath, invalidFilePath);
    if (!MountedDisks().answersAt(QDir::homePath() + path.sliced(1)))
        throw ErrorWithReason(fileUnavailable, {}, u"Its disk doesn’t answer."_s);
    const QString home = QFileInfo(QDir::homePath()).canonicalFilePath();
    const QString resolved = QFileInfo(home + path.sliced(1)).canonicalFilePath(); // empty where nothing is
    if (resolved.isEmpty())
        throw ErrorWithReason(invalidFilePath, {}, u"The file or folder doesn’t exist."_s);
    if (!isWithin(home + u'/', resolved))
        throw ErrorWithReason(invalidFilePath, {}, u"It lies outside your home folder."_s);
    return resolved;
}

QString revealFile(const Arguments& arguments, std::stop_token)
{
    const QString path = pathInHome(arguments);
    attempt([&] { DesktopFiles::reveal(path); }, fileOpenFailed);
    return u"File revealed"_s;
}

QString openFile(const Arguments& arguments, std::stop_token)
{
    const QString path = pathInHome(arguments);
    if (!DesktopFiles::isDocument(path))
        throw ErrorWithReason(fileUnavailable, {}, u"Workflows open documents and folders, and no programs."_s);
    attempt([&] { Launch::file(path); }, fileOpenFailed);
    return u"File opened"_s;
}

QString applyLayout(const Arguments& arguments, std::stop_token)
{
    const QString identifier =
        checked(arguments, u"bundleIdentifier"_s, WorkflowArgumentPolicy::isValidBundleIdentifier, windowLayoutFailed);
    const auto layout = BuiltinWindowLayouts::layout(arguments.value(u"layoutID"_s));
    if (!layout)
        throw Error(windowLayoutFailed);
    const auto window = ApplicationWindows::ofApplication(identifier);
    if (!window) {
        throw ErrorWithReason(windowTargetUnavailable, {},
            isWaylandDesktop() ? u"It has no open window, or one that runs natively on Wayland and can’t be moved."_s
                               : u"It has no open window."_s);
    }

    using Outcome = WindowManagementService::Outcome;
    Outcome outcome{Outcome::Kind::failed};
    attempt([&] { outcome = WindowManagementService::shared().apply(*layout, window); }, windowLayoutFailed);
    if (outcome.kind == Outcome::Kind::targetUnavailable)
        throw Error(windowTargetUnavailable);
    if (outcome.kind != Outcome::Kind::succeeded)
        throw ErrorWithReason(windowLayoutFailed, {}, outcome.message);
    return outcome.message;
}

struct Action {
    QLatin1StringView id;
    QString (*run)(const Arguments&, std::stop_token); // gives the summary
};

constexpr Action actions[] = {
    {WorkflowActions::wait, wait},
    {WorkflowActions::copyText, copyText},
    {WorkflowActions::openURL, openURL},
    {WorkflowActions::launch, launch},
    {WorkflowActions::revealFile, revealFile},
    {WorkflowActions::openFile, openFile},
    {WorkflowActions::applyLayout, applyLayout},
};

}

WorkflowActionResult SystemWorkflowActionRunner::run(const ValidatedWorkflowStep& step, std::stop_token stop)
{
    const auto action = std::ranges::find(actions, step.action.id, &Action::id);
    if (action == std::end(actions))
        throw Error(unsupportedAction);
    const Arguments& arguments = step.step.arguments;
    try {
        return {action->run(arguments, stop)};
    } catch (const Error<WorkflowActionError>& error) {
        // Texts and addresses aren't named, since they may hold secrets.
        const QString target = arguments.value(u"bundleIdentifier"_s, arguments.value(u"path"_s));
        const QString place = u"It ended at: %1 %2"_s.arg(step.action.title, target).trimmed();
        throw ErrorWithReason(error.kind, {}, error.sentence() ? place + ". "_L1 + *error.sentence() : place);
    }
}
