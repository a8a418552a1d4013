#pragma once

#include "ClipboardRecords/StoredClipboardItem.h"

#include <set>

// Which items to delete. Every filter that is given must hold; none at all means the whole history.
struct ClipboardDeleteCriteria {
    enum class PinnedItems { include, spare };

    std::set<StoredClipboardContentKind> contentKinds = {}; // none means all
    std::optional<Date> capturedFrom = {};
    std::optional<Date> capturedThrough = {};
    std::optional<bool> pinned = {};

    static ClipboardDeleteCriteria all() { return {}; }
    static ClipboardDeleteCriteria unpinned() { return {.pinned = false}; }
    static ClipboardDeleteCriteria dateRange(std::optional<Date> from, std::optional<Date> through, PinnedItems);
    static ClipboardDeleteCriteria types(const std::set<StoredClipboardContentKind>& kinds, PinnedItems);

    bool operator==(const ClipboardDeleteCriteria&) const = default;
};
