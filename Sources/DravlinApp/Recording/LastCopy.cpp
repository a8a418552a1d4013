#include "Recording/LastCopy.h"

#include "Text/NaturalOrder.h"

#include <mutex>

namespace {

std::mutex mutex; // guards all below
qint64 changeCount = 0;
QString itemID;
bool isOneOfSeveral = false;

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
    const auto isListedBefore = [](const auto& one, const auto& other) {
        return NaturalOrder::compare(one, other) < 0;
    };
    itemID = isOneThing(event.contents) && !items.isEmpty() ? std::ranges::min(items, isListedBefore) : QString();
    isOneOfSeveral = event.contents.size() > 1;
}

std::optional<qint64> LastCopy::changeCountOf(const QString& id, Found found)
{
    const std::lock_guard lock(mutex);
    const bool standsForIt = !id.isEmpty() && id == itemID && (found == Found::inTheList || !isOneOfSeveral);
    return standsForIt ? std::optional(changeCount) : std::nullopt;
}
