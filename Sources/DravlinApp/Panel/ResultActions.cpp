#include "Panel/ResultActions.h"

#include "Integrations/AccessibilityAutoPasteService.h"
#include "Integrations/SystemClipboardCopyBackService.h"
#include "Launcher/UnifiedLauncherModel.h"
#include "System/DesktopFiles.h"
#include "System/InstalledApplications.h"

#include <QUrl>

using namespace Qt::StringLiterals;
using Action = LauncherAction;

namespace {

void write(const ClipboardCopyBackContent& content)
{
    SystemClipboardCopyBackService(Pasteboard::general()).write({{}, content});
}

}

// Something on its way into another window, and what the user reads where it doesn't get there.
struct ResultActions::Delivery {
    ClipboardCopyBackContent content;
    QString notCopied;
    QString notTrusted;
    QString notPasted;
    std::function<void()> recordUse = [] {};
};

void ResultActions::perform(Action action, const UnifiedLauncherResult& result, const ApplicationWindow& target)
{
    if (action == Action::primary)
        m_model.select(result.id());
    std::visit([&](const auto& found) { perform(action, found, target); }, result.found);
}

void ResultActions::perform(Action action, const StoredClipboardItem& item, const ApplicationWindow& target)
{
    using Outcome = UnifiedLauncherModel::ActionOutcome;
    const auto answer = [this](Outcome outcome) {
        if (outcome == Outcome::pasted)
            Q_EMIT hideRequested();
        else if (outcome == Outcome::copied)
            Q_EMIT dismissRequested();
    };
    if (action == Action::primary)
        m_model.pasteClipboard(item, target, answer);
    else if (action == Action::pastePlainText)
        m_model.pasteClipboardAsPlainText(item, target, answer);
    else if (action == Action::copy)
        m_model.copyClipboard(item, answer);
    else if (action == Action::togglePinned)
        m_model.togglePinned(item);
    else if (action == Action::toggleFavorite)
        m_model.toggleFavorite(item);
    else if (action == Action::remove)
        m_model.requestDelete(item);
}

void ResultActions::perform(Action action, const ApplicationSearchMatch& match, const ApplicationWindow&)
{
    const DiscoveredApplication application = match.application;
    if (action == Action::primary) {
        open(
            application.name, [application] { InstalledApplications::launch(application.bundleIdentifier); },
            [this, application] { m_model.applicationUsage().recordLaunch(application.id, currentDate()); });
    } else {
        toggle(action, m_model.applicationUsage(), application.id);
    }
}

void ResultActions::perform(Action action, const FileSearchMatch& match, const ApplicationWindow& target)
{
    const QString path = match.item.path;
    const auto recordUse = [this, path] { m_model.fileUsage().recordOpen(path, currentDate()); };
    if (action == Action::primary) {
        open(
            match.item.name, [path] { DesktopFiles::open(path); }, recordUse);
    } else if (action == Action::revealFile) {
        open(
            match.item.name, [path] { DesktopFiles::reveal(path); }, recordUse);
    } else if (action == Action::pasteFile) {
        const auto address = Address::parse(QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded));
        paste({.content = ClipboardCopyBackFileURL{address.value()},
                  .notCopied = u"Could not prepare the file for paste."_s,
                  .notTrusted = u"Allow Accessibility once for instant file paste, then try again."_s,
                  .notPasted = u"The file is copied, but instant paste could not complete."_s,
                  .recordUse = recordUse},
            target);
    } else if (action == Action::copyFilePath) {
        copyText(path, u"Path copied"_s, u"Could not copy path"_s);
    } else {
        toggle(action, m_model.fileUsage(), path);
    }
}

void ResultActions::perform(Action action, const CalculationResult& result, const ApplicationWindow& target)
{
    performOnText(action, result.value, u"Calculation"_s, target);
}

void ResultActions::perform(Action action, const DeveloperUtilityResult& result, const ApplicationWindow& target)
{
    performOnText(action, result.output, result.title, target);
}

void ResultActions::perform(Action, const CommandDescriptor& command, const ApplicationWindow&)
{
    Q_EMIT commandRequested(command.id);
}

void ResultActions::performOnText(
    Action action, const QString& text, const QString& label, const ApplicationWindow& target)
{
    const QString notCopied = "Could not copy "_L1 + label.toLower() + u'.';
    if (action == Action::primary) {
        paste({.content = ClipboardCopyBackText{text, {}},
                  .notCopied = notCopied,
                  .notTrusted = label + " copied. Allow Accessibility for instant insert, or paste manually."_L1,
                  .notPasted = label + " copied, but instant insert could not complete."_L1},
            target);
    } else {
        copyText(text, label + " copied"_L1, notCopied);
    }
}

void ResultActions::toggle(Action mark, UsageStore& usage, const QString& key)
{
    QString message;
    if (mark == Action::togglePinned)
        message = usage.togglePinned(key) ? u"Pinned"_s : u"Unpinned"_s;
    else
        message = usage.toggleFavorite(key) ? u"Added to favorites"_s : u"Removed from favorites"_s;
    m_model.refresh();
    m_model.setStatusMessage(message);
}

void ResultActions::open(const QString& name, const std::function<void()>& open, const std::function<void()>& recordUse)
{
    const auto report = [this, name, recordUse](std::future<void> opened) {
        try {
            opened.get();
            recordUse();
            Q_EMIT hideRequested();
        } catch (const std::exception& error) {
            qWarning("Nothing was opened: %s", error.what());
            m_model.setStatusMessage("Could not open "_L1 + name + u'.');
        }
    };
    Background::run(
        this, Background::Kind::longWait, [open](std::stop_token) { open(); }, report)
        .letFinish();
}

// The clipboard comes first. Whatever fails then, the user can still paste by hand.
void ResultActions::paste(const Delivery& delivery, const ApplicationWindow& target)
{
    using Outcome = AccessibilityAutoPasteService::Outcome;
    const auto work = [content = delivery.content, target](std::stop_token) {
        write(content);
        return AccessibilityAutoPasteService::paste(target);
    };
    const auto report = [this, delivery](std::future<Outcome> pasted) {
        try {
            const Outcome outcome = pasted.get();
            if (outcome != Outcome::success)
                return m_model.setStatusMessage(
                    outcome == Outcome::notTrusted ? delivery.notTrusted : delivery.notPasted);
            delivery.recordUse();
            Q_EMIT hideRequested();
        } catch (const std::exception& error) {
            qWarning("Nothing was copied: %s", error.what());
            m_model.setStatusMessage(delivery.notCopied);
        }
    };
    Background::run(this, Background::Kind::longWait, work, report).letFinish();
}

void ResultActions::copyText(const QString& text, const QString& success, const QString& failure)
{
    const auto work = [text](std::stop_token) { write(ClipboardCopyBackText{text, {}}); };
    const auto report = [this, success, failure](std::future<void> copied) {
        try {
            copied.get();
            m_model.setStatusMessage(success);
        } catch (const std::exception& error) {
            qWarning("Nothing was copied: %s", error.what());
            m_model.setStatusMessage(failure);
        }
    };
    Background::run(this, Background::Kind::longWait, work, report).letFinish();
}
