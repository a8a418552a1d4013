#include "ClipboardRecords/ClipboardDeleteCriteria.h"

namespace {

std::optional<bool> pinnedFilter(ClipboardDeleteCriteria::PinnedItems pinnedItems)
{
    return pinnedItems == ClipboardDeleteCriteria::PinnedItems::spare ? std::optional(false) : std::nullopt;
}

}

ClipboardDeleteCriteria ClipboardDeleteCriteria::dateRange(
    std::optional<Date> from, std::optional<Date> through, PinnedItems pinnedItems)
{
    return {.capturedFrom = from, .capturedThrough = through, .pinned = pinnedFilter(pinnedItems)};
}

ClipboardDeleteCriteria ClipboardDeleteCriteria::types(
    const std::set<StoredClipboardContentKind>& kinds, PinnedItems pinnedItems)
{
    return {.contentKinds = kinds, .pinned = pinnedFilter(pinnedItems)};
}
