#include "Recording/LastCopy.h"

#include <mutex>

namespace {

std::mutex mutex; // guards all below
qint64 changeCount = 0;
QStringList itemIDs;

// And not a link beside its title, say, of which people paste one without the other.
bool isOneThing(const QList<ClipboardCapturedContent>& contents)
{
    const auto isFile = [](const auto& content) { return std::holds_alternative<ClipboardFileURLContent>(content); };
    return contents.size() == 1 || std::ranges::all_of(contents, isFile);
}

}

void LastCopy::remember(const ClipboardCaptureEvent& event, const ClipboardPersistResult& result)
{
    const std::lock_guard lock(mutex);
    changeCount = event.changeCount;
    itemIDs = isOneThing(event.contents) ? result.insertedItemIDs + result.deduplicatedItemIDs : QStringList();
}

std::optional<qint64> LastCopy::changeCountOf(const QString& itemID)
{
    const std::lock_guard lock(mutex);
    return itemIDs.contains(itemID) ? std::optional(changeCount) : std::nullopt;
}
