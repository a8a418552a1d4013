#pragma once

#include "Base/Date.h"

#include <optional>

// A file or folder that a search found.
struct DiscoveredFileItem {
    QString path; // absolute, without "." and ".."; pins, favourites and uses are remembered under it
    QString name;
    bool isDirectory = false;
    std::optional<Date> modificationDate;
    QString pathHint; // the path as people read it

    bool operator==(const DiscoveredFileItem&) const = default;

    // Nothing when there is no such file, or when it is a link that leads nowhere.
    static std::optional<DiscoveredFileItem> at(const QString& path);
};

struct FileSearchMatch {
    DiscoveredFileItem item;
    int baseScore = 0; // before any boost for being used

    const QString& name() const { return item.name; }
    bool operator==(const FileSearchMatch&) const = default;
};
