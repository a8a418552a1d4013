#pragma once

#include "Json/JsonCoding.h"

// Where a backup of the clipboard history lies. It needs nothing outside its folder.
struct ClipboardStorageBackup {
    QString root;
    QString database;
    QString attachments;
    QString manifest;

    bool operator==(const ClipboardStorageBackup&) const = default;
};

struct ClipboardStorageBackupManifest {
    qint64 formatVersion = 1;
    qint64 schemaVersion = 0; // of the database
    Date createdAt;
    qint64 attachmentCount = 0;

    static constexpr auto jsonFields()
    {
        using Self = ClipboardStorageBackupManifest;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion),
            Json::Field("schemaVersion", &Self::schemaVersion), Json::Field("createdAt", &Self::createdAt),
            Json::Field("attachmentCount", &Self::attachmentCount));
    }
    bool operator==(const ClipboardStorageBackupManifest&) const = default;
};
