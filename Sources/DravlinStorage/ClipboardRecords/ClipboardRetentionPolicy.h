#pragma once

#include "ClipboardRecords/StoredClipboardItem.h"

#include <set>

// What the history may keep of its unpinned items. Each limit looks at what those before it left. Only
// self-checks apply one: the launcher keeps everything until its user deletes it.
struct ClipboardRetentionPolicy {
    std::optional<double> maxAge = {}; // in seconds
    std::optional<qint64> maxItemCount = {}; // the newest stay
    std::optional<qint64> maxTotalBytes = {}; // the newest stay, up to the first that would go beyond it
    std::set<StoredClipboardContentKind> contentKinds = {}; // only these count and go; none means all

    // Throws invalidRetentionPolicy with the name of the first limit that is negative or no number.
    void validate() const;

    bool operator==(const ClipboardRetentionPolicy&) const = default;
};
