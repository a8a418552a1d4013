#include "Recording/LastCopy.h"

#include <mutex>

namespace {

std::mutex mutex; // guards all below
qint64 changeCount = 0;
QString itemID;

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
    const QStringList items = result.insertedItemIDs + result.deduplicatedItemIDs;
    // Of files that were copied together, this one is listed first. Whoever chooses another one wants that alone.
    itemID = isOneThing(event.contents) && !items.isEmpty() ? std::ranges::min(items) : QString();
}

std::optional<qint64> LastCopy::changeCountOf(const QString& id)
{
    const std::lock_guard lock(mutex);
    return !id.isEmpty() && id == itemID ? std::optional(changeCount) : std::nullopt;
}
