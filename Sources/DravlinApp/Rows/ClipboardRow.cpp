#include "Rows/RowKinds.h"

#include "Actions/Deletion.h"
#include "Actions/Delivery.h"
#include "Commands/LauncherQueryRouter.h"
#include "Launcher/RecordChange.h"
#include "Launcher/Unavailable.h"
#include "Recording/ClipboardCopyBackCoordinator.h"
#include "Rows/Marks.h"
#include "Rows/RelativeDate.h"
#include "Text/Characters.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace {

struct ClipboardKind {
    QString symbol;
    std::optional<QString> text;
};

ClipboardKind clipboardKind(const StoredClipboardItem& item)
{
    using enum StoredClipboardContentKind;
    switch (item.contentKind) {
    case text:
        return {u"doc.text"_s, item.normalizedText};
    case url:
        return {u"link"_s, item.normalizedText};
    case fileURL:
        return {u"doc"_s, item.readableText()};
    case image:
        return {u"photo"_s, item.searchableOCRText.value_or(u"Image"_s)};
    case color:
        return {u"paintpalette"_s, item.readableText()};
    case richText:
        return {u"textformat"_s, item.normalizedText.value_or(u"Rich text"_s)};
    }
    return {};
}

Delivery delivery(LauncherContext& launcher, const StoredClipboardItem& item,
    ClipboardCopyBackCoordinator::PayloadSource source, const QString& failure, const ApplicationWindow& receiver = {})
{
    const bool isLookedFor = !LauncherQueryRouter::route(launcher.model().query()).normalizedSearchText.isEmpty();
    const auto found = isLookedFor ? LastCopy::Found::byItsText : LastCopy::Found::inTheList;
    const auto write = [storage = launcher.services().storage, source, id = item.id, found, receiver] {
        const ClipboardCopyBackCoordinator coordinator(
            storage, SystemClipboardCopyBackService(Pasteboard::general(), receiver));
        coordinator.copy(source, id, found);
        // The paste doesn't wait for it.
        const auto count = [=, usedAt = currentDate()](std::stop_token) { coordinator.countUse(id, usedAt); };
        Background::run(qApp, Background::Kind::longWait, count).letFinish();
    };
    return {write, failure, UnifiedLauncherResult{item}.id()};
}

void pasteClipboard(LauncherContext& launcher, const StoredClipboardItem& item)
{
    pasteIntoPreviousWindow(launcher,
        delivery(launcher, item, &ClipboardStorage::copyBackPayload, u"Paste failed."_s,
            whereToPaste(launcher).value_or(ApplicationWindow())),
        {.notTrusted =
                u"The item is copied. Instant paste needs an X server with the XTEST extension and a window manager."_s,
            .notPasted = u"Instant paste could not complete. The item is copied."_s},
        [errand = launcher.errand()] { errand.mention(u"Pasted"_s); });
}

void pasteClipboardAsPlainText(LauncherContext& launcher, const StoredClipboardItem& item)
{
    const QString failure = item.contentKind == StoredClipboardContentKind::image
        ? u"No recognized text is available for this image yet."_s
        : u"Plain-text paste is unavailable for this item."_s;
    pasteIntoPreviousWindow(launcher, delivery(launcher, item, &ClipboardStorage::plainTextCopyBackPayload, failure),
        {.notTrusted = u"Plain text is copied. Instant paste needs an X server with the XTEST extension and a window "
                       "manager."_s,
            .notPasted = u"Plain text is copied, but instant paste could not complete."_s},
        [errand = launcher.errand()] { errand.mention(u"Pasted as plain text"_s); });
}

void copyClipboard(LauncherContext& launcher, const StoredClipboardItem& item)
{
    copyAndReturn(
        launcher, delivery(launcher, item, &ClipboardStorage::copyBackPayload, u"Copy failed."_s), u"Copied"_s);
}

// The change answers false when the item has vanished.
void changeHistory(LauncherContext& launcher, const std::function<bool(ClipboardStorage&)>& change,
    const QString& success, const QString& failure)
{
    const auto write = [storage = launcher.services().storage, change] { return change(*storage); };
    changeRecord(launcher.model(), {write, success, failure});
}

void togglePinned(LauncherContext& launcher, const StoredClipboardItem& item)
{
    const auto toggle = [item](ClipboardStorage& storage) { return storage.setPinned(item.id, !item.pinned); };
    changeHistory(launcher, toggle, Marks::pinStatus(!item.pinned), u"Pin action failed."_s);
}

void toggleFavorite(LauncherContext& launcher, const StoredClipboardItem& item)
{
    const auto toggle = [item](ClipboardStorage& storage) { return storage.setFavorite(item.id, !item.favorite); };
    changeHistory(launcher, toggle, Marks::favoriteStatus(!item.favorite), u"Favorite action failed."_s);
}

// As its row does, but for a long text.
QString nameOf(const StoredClipboardItem& item)
{
    constexpr qsizetype enoughToKnowIt = 100;
    const LauncherRow row = RowKinds::row(item, {}, currentDate());
    const QString start = Characters::first(row.title, enoughToKnowIt);
    return subtitleOf({u"“%1”"_s.arg(start == row.title ? start : start + u'…'), row.subtitle});
}

void requestDelete(LauncherContext& launcher, const StoredClipboardItem& item)
{
    const auto remove = [id = item.id](ClipboardStorage& storage) {
        storage.deleteItem(id);
        return true; // gone, whoever deleted it
    };
    confirmDeletion(launcher, u"Delete clipboard item?"_s,
        nameOf(item) + u"\n\nThis removes the selected item from Dravlin history. This action cannot be undone."_s,
        [&launcher, remove] { changeHistory(launcher, remove, u"Deleted"_s, u"Delete failed."_s); });
}

}

LauncherMarks RowKinds::marks(const StoredClipboardItem& item, const LauncherServices&)
{
    return {item.pinned, item.favorite};
}

LauncherRow RowKinds::row(const StoredClipboardItem& item, LauncherMarks marks, Date now)
{
    const ClipboardKind kind = clipboardKind(item);
    const QString title = onOneLine(kind.text.value_or(QString()));
    QList<LauncherBadge> badges = Marks::badges(marks);
    if (item.contentKind == StoredClipboardContentKind::image
        && item.enrichmentState == rawValue(ClipboardEnrichmentState::ocrProcessing))
        badges.append({{}, u"Reading text…"_s});
    return {
        .symbol = kind.symbol,
        .title = title.isEmpty() ? u"Clipboard item"_s : title,
        .badges = badges,
        .subtitle = subtitleOf(
            {item.sourceDisplayName.value_or(QString()), relativeDate(std::min(item.lastCapturedAt, now), now),
                item.captureCount >= 2 ? u"×"_s + QString::number(item.captureCount) : QString()}),
        .kind = u"Clipboard"_s,
        .actionSymbol = u"arrow.turn.down.left"_s,
        .hint = u"Pastes this clipboard item into the previous app"_s,
        .isPath = item.contentKind == StoredClipboardContentKind::fileURL,
    };
}

LauncherMenu RowKinds::menu(const StoredClipboardItem& item, LauncherMarks marks)
{
    const bool hasText = item.normalizedText || item.searchableOCRText;
    return {
        {
            LauncherMenuEntry::primary(u"Paste"_s),
            {.title = u"Paste as Plain Text"_s,
                .action = LauncherAction::pastePlainText,
                .selectsRow = true,
                .isListed = hasText},
            {.title = u"Copy Only"_s, .action = LauncherAction::copy, .selectsRow = true},
        },
        Marks::entries(marks),
        {{u"Delete"_s, LauncherAction::remove}},
    };
}

void RowKinds::perform(LauncherAction action, const StoredClipboardItem& item, LauncherContext& launcher)
{
    if (!launcher.services().storage)
        return launcher.errand().tell(Unavailable::clipboardHistory);
    switch (action) {
    case LauncherAction::primary:
        return pasteClipboard(launcher, item);
    case LauncherAction::pastePlainText:
        return pasteClipboardAsPlainText(launcher, item);
    case LauncherAction::copy:
        return copyClipboard(launcher, item);
    case LauncherAction::togglePinned:
        return togglePinned(launcher, item);
    case LauncherAction::toggleFavorite:
        return toggleFavorite(launcher, item);
    case LauncherAction::remove:
        return requestDelete(launcher, item);
    default:
        return;
    }
}
