#pragma once

#include "Productivity/Quicklink.h"
#include "Productivity/Snippet.h"

// All quicklinks and snippets of the user, as they are stored. Every format version can be read, so that the store can
// name the one that it refuses.
struct ProductivityDocument {
    static constexpr qint64 currentFormatVersion = 1;

    qint64 formatVersion = currentFormatVersion;
    QList<Quicklink> quicklinks;
    QList<Snippet> snippets;
    Date updatedAt;

    static constexpr auto jsonFields()
    {
        using Self = ProductivityDocument;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion),
            Json::Field("quicklinks", &Self::quicklinks), Json::Field("snippets", &Self::snippets),
            Json::Field("updatedAt", &Self::updatedAt));
    }
    bool operator==(const ProductivityDocument&) const = default;
};
