#include "Launcher/UnifiedLauncherModel.h"

#include "Integrations/ClipboardCopyBackCoordinator.h"

using namespace Qt::StringLiterals;
using PasteOutcome = AccessibilityAutoPasteService::Outcome;

// One way to give a clipboard item back, and what the user reads then.
struct UnifiedLauncherModel::CopyBackAction {
    decltype(&ClipboardCopyBackCoordinator::copyBack) run;
    bool autoPaste;
    QString success;
    QString failure;
    QString notTrusted = {};
    QString notPasted = {};

    std::pair<ActionOutcome, QString> end(std::future<ClipboardCopyBackCoordinator::Result> result) const;
};

std::pair<UnifiedLauncherModel::ActionOutcome, QString> UnifiedLauncherModel::CopyBackAction::end(
    std::future<ClipboardCopyBackCoordinator::Result> result) const
{
    try {
        const auto pasted = result.get();
        if (!pasted)
            return {ActionOutcome::copied, success};
        switch (*pasted) {
        case PasteOutcome::success:
            return {ActionOutcome::pasted, success};
        case PasteOutcome::notTrusted:
            return {ActionOutcome::accessibilityRequired, notTrusted};
        case PasteOutcome::activationFailed:
        case PasteOutcome::eventFailed:
            return {ActionOutcome::pasteIncomplete, notPasted};
        }
    } catch (const std::exception& error) {
        qWarning("A clipboard item didn't get back: %s", error.what());
    }
    return {ActionOutcome::failed, failure};
}

void UnifiedLauncherModel::pasteClipboard(
    const StoredClipboardItem& item, const std::optional<ApplicationWindow>& target, const Answer& answer)
{
    copyBack({.run = &ClipboardCopyBackCoordinator::copyBack,
                 .autoPaste = true,
                 .success = u"Pasted"_s,
                 .failure = u"Paste failed."_s,
                 .notTrusted = u"Allow Accessibility once for instant paste, then press Enter again."_s,
                 .notPasted = u"Instant paste could not complete. The item is copied."_s},
        item, target, answer);
}

void UnifiedLauncherModel::pasteClipboardAsPlainText(
    const StoredClipboardItem& item, const std::optional<ApplicationWindow>& target, const Answer& answer)
{
    copyBack({.run = &ClipboardCopyBackCoordinator::copyBackPlainText,
                 .autoPaste = true,
                 .success = u"Pasted as plain text"_s,
                 .failure = item.contentKind == StoredClipboardContentKind::image
                     ? u"No recognized text is available for this image yet."_s
                     : u"Plain-text paste is unavailable for this item."_s,
                 .notTrusted = u"Allow Accessibility once for instant paste, then try again."_s,
                 .notPasted = u"Plain text is copied, but instant paste could not complete."_s},
        item, target, answer);
}

void UnifiedLauncherModel::copyClipboard(const StoredClipboardItem& item, const Answer& answer)
{
    copyBack({.run = &ClipboardCopyBackCoordinator::copyBack,
                 .autoPaste = false,
                 .success = u"Copied"_s,
                 .failure = u"Copy failed."_s},
        item, {}, answer);
}

void UnifiedLauncherModel::copyBack(const CopyBackAction& action, const StoredClipboardItem& item,
    const std::optional<ApplicationWindow>& target, const Answer& answer)
{
    if (m_processingResultID)
        return answer(ActionOutcome::failed);
    if (!m_sources.clipboard) {
        setStatusMessage(u"Clipboard history is unavailable."_s);
        return answer(ActionOutcome::failed);
    }
    m_processingResultID = UnifiedLauncherResult{item}.id();
    setStatusMessage({});

    const auto work = [storage = m_sources.clipboard, run = action.run, id = item.id,
                          destination = CopyBackDestination{action.autoPaste, target}](std::stop_token) {
        const SystemClipboardCopyBackService writer(Pasteboard::general());
        return (ClipboardCopyBackCoordinator(storage, writer).*run)(id, destination);
    };
    const auto report = [this, action, answer](std::future<ClipboardCopyBackCoordinator::Result> result) {
        const auto [outcome, message] = action.end(std::move(result));
        m_processingResultID.reset();
        setStatusMessage(message);
        answer(outcome);
    };
    Background::run(this, Background::Kind::longWait, work, report).letFinish();
}

void UnifiedLauncherModel::togglePinned(const StoredClipboardItem& item)
{
    changeHistory([item](ClipboardStorage& storage) { return storage.setPinned(item.id, !item.pinned); },
        item.pinned ? u"Unpinned"_s : u"Pinned"_s, u"Pin action failed."_s);
}

void UnifiedLauncherModel::toggleFavorite(const StoredClipboardItem& item)
{
    changeHistory([item](ClipboardStorage& storage) { return storage.setFavorite(item.id, !item.favorite); },
        item.favorite ? u"Removed from favorites"_s : u"Added to favorites"_s, u"Favorite action failed."_s);
}

void UnifiedLauncherModel::requestDelete(const StoredClipboardItem& item)
{
    if (!m_preferences.confirmDestructiveActions)
        return deleteItem(item);
    m_pendingDeletionItem = item;
    Q_EMIT pendingDeletionChanged();
}

void UnifiedLauncherModel::confirmDelete()
{
    if (const auto item = m_pendingDeletionItem) {
        cancelDelete();
        deleteItem(*item);
    }
}

void UnifiedLauncherModel::cancelDelete()
{
    m_pendingDeletionItem.reset();
    Q_EMIT pendingDeletionChanged();
}

void UnifiedLauncherModel::deleteItem(const StoredClipboardItem& item)
{
    const auto remove = [id = item.id](ClipboardStorage& storage) {
        storage.deleteItem(id);
        return true; // gone, whoever deleted it
    };
    changeHistory(remove, u"Deleted"_s, u"Delete failed."_s);
}

void UnifiedLauncherModel::changeHistory(
    const std::function<bool(ClipboardStorage&)>& change, const QString& success, const QString& failure)
{
    if (!m_sources.clipboard)
        return;
    const auto work = [storage = m_sources.clipboard, change](std::stop_token) { return change(*storage); };
    const auto report = [this, success, failure](std::future<bool> changed) {
        try {
            const bool isDone = changed.get(); // not when the item has vanished
            refresh();
            setStatusMessage(isDone ? success : failure);
        } catch (const std::exception& error) {
            qWarning("The clipboard history didn't change: %s", error.what());
            setStatusMessage(failure);
        }
    };
    Background::run(this, Background::Kind::longWait, work, report).letFinish();
}
