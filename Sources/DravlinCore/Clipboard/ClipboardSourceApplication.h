#pragma once

#include "Json/JsonCoding.h"

// The application that a copy came from, as far as the desktop tells.
struct ClipboardSourceApplication {
    ClipboardSourceApplication() = default;
    // Trims both; what is empty then counts as absent.
    ClipboardSourceApplication(const std::optional<QString>& identifier, const std::optional<QString>& name);

    std::optional<QString> bundleIdentifier;
    std::optional<QString> displayName;

    static constexpr auto jsonFields()
    {
        using Self = ClipboardSourceApplication;
        return std::tuple(
            Json::Field("bundleIdentifier", &Self::bundleIdentifier), Json::Field("displayName", &Self::displayName));
    }
    bool operator==(const ClipboardSourceApplication&) const = default;
};
