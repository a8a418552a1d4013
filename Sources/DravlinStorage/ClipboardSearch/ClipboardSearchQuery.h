#pragma once

#include "ClipboardRecords/StoredClipboardItem.h"

#include <set>

// Pinned items always come first.
enum class ClipboardSortOrder {
    pinnedFavoriteRecency, // then favourites, then the newest
    pinnedRecency // then the newest; favourites keep their place
};

// Which part of the history to show. Every filter that is given must hold.
struct ClipboardSearchQuery {
    static constexpr qint64 defaultLimit = 50;
    static constexpr qint64 maximumLimit = 200;
    static constexpr qint64 maximumOffset = 100'000;

    std::optional<QString> text = {}; // the item must have each of its words
    std::set<StoredClipboardContentKind> contentKinds = {}; // none means all
    std::optional<QString> sourceBundleID = {};
    std::optional<Date> capturedFrom = {};
    std::optional<Date> capturedThrough = {};
    std::optional<bool> pinned = {};
    std::optional<bool> favorite = {};
    ClipboardSortOrder sortOrder = ClipboardSortOrder::pinnedFavoriteRecency;
    qint64 limit = defaultLimit;
    qint64 offset = 0;

    // The text trimmed, or absent if nothing is left of it; limit and offset in their bounds. Searching does it first.
    ClipboardSearchQuery normalized() const;

    bool operator==(const ClipboardSearchQuery&) const = default;
};
