#pragma once

#include "Productivity/ProductivityDocument.h"
#include "Windows/SavedWindowLayout.h"
#include "Workspace/WorkspaceDocument.h"

// What a user-data archive carries: everything that the user made, but for the clipboard history. The archive's
// checksum is taken over a fresh encoding, so whatever is read must be written back byte for byte.
struct DravlinUserDataArchivePayload {
    WorkspaceDocument workspace;
    ProductivityDocument productivity;
    WindowLayoutDocument windowLayouts;

    static constexpr auto jsonFields()
    {
        using Self = DravlinUserDataArchivePayload;
        return std::tuple(Json::Field("workspace", &Self::workspace), Json::Field("productivity", &Self::productivity),
            Json::Field("windowLayouts", &Self::windowLayouts));
    }
    bool operator==(const DravlinUserDataArchivePayload&) const = default;
};

// What the user is shown of an archive before it replaces anything.
struct DravlinUserDataImportPreview {
    explicit DravlinUserDataImportPreview(const DravlinUserDataArchivePayload& payload)
        : noteCount(payload.workspace.notes.size()), quicklinkCount(payload.productivity.quicklinks.size()),
          snippetCount(payload.productivity.snippets.size()), windowLayoutCount(payload.windowLayouts.layouts.size()),
          theme(payload.workspace.preferences.theme)
    {
    }

    qsizetype noteCount;
    qsizetype quicklinkCount;
    qsizetype snippetCount;
    qsizetype windowLayoutCount;
    DravlinThemePreference theme;

    bool operator==(const DravlinUserDataImportPreview&) const = default;
};
