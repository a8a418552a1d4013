#include "ClipboardSearch/ClipboardItemFilter.h"

void ClipboardItemFilter::addKinds(const std::set<StoredClipboardContentKind>& kinds)
{
    if (kinds.empty())
        return;
    std::string places;
    for (const StoredClipboardContentKind kind : kinds) {
        places += places.empty() ? "?" : ", ?";
        values.emplace_back(kind);
    }
    sql += " AND content_kind IN (" + places + ")";
}
