#pragma once

#include "Json/JsonCoding.h"

// How much of the user's own data there is, for support: counts alone, never contents. Nothing in the launcher
// asks for it.
struct PersonalStableDiagnosticReport {
    int formatVersion = 0;
    int clipboardSchemaVersion = 0;
    int clipboardItemCount = 0;
    int attachmentCount = 0;
    int noteCount = 0;
    int quicklinkCount = 0;
    int snippetCount = 0;
    int windowLayoutCount = 0;
    int extensionCommandCount = 0;
    bool networkRequiredForCore = false;
    bool telemetryEnabledByDefault = false;
    bool containsClipboardPayload = false;

    static constexpr auto jsonFields()
    {
        using Self = PersonalStableDiagnosticReport;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion),
            Json::Field("clipboardSchemaVersion", &Self::clipboardSchemaVersion),
            Json::Field("clipboardItemCount", &Self::clipboardItemCount),
            Json::Field("attachmentCount", &Self::attachmentCount), Json::Field("noteCount", &Self::noteCount),
            Json::Field("quicklinkCount", &Self::quicklinkCount), Json::Field("snippetCount", &Self::snippetCount),
            Json::Field("windowLayoutCount", &Self::windowLayoutCount),
            Json::Field("extensionCommandCount", &Self::extensionCommandCount),
            Json::Field("networkRequiredForCore", &Self::networkRequiredForCore),
            Json::Field("telemetryEnabledByDefault", &Self::telemetryEnabledByDefault),
            Json::Field("containsClipboardPayload", &Self::containsClipboardPayload));
    }
    bool operator==(const PersonalStableDiagnosticReport&) const = default;
};
