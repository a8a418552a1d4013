#pragma once

#include "ClipboardRecords/StoredClipboardItem.h"
#include "Database/DatabaseConnection.h"

#include <set>

// Conditions on rows of clipboard_items, each " AND column …", to follow a condition of the caller's.
struct ClipboardItemFilter {
    std::string sql;
    DatabaseValues values;

    template <typename Value>
    void addIfGiven(const std::string& comparison, const std::optional<Value>& value)
    {
        if (!value)
            return;
        sql += " AND " + comparison + " ?";
        values.emplace_back(*value);
    }

    // No kinds mean all.
    void addKinds(const std::set<StoredClipboardContentKind>& kinds);
};
