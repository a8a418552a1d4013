#pragma once

#include "Workspace/LocalNote.h"
#include "Workspace/WorkspacePreferences.h"

// The user's notes and settings as they are stored.
struct WorkspaceDocument {
    static constexpr qint64 currentFormatVersion = 1;

    qint64 formatVersion = currentFormatVersion;
    QList<LocalNote> notes;
    WorkspacePreferences preferences;
    Date updatedAt;

    static constexpr auto jsonFields()
    {
        using Self = WorkspaceDocument;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion), Json::Field("notes", &Self::notes),
            Json::Field("preferences", &Self::preferences), Json::Field("updatedAt", &Self::updatedAt));
    }
    bool operator==(const WorkspaceDocument&) const = default;
};
