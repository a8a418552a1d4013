#pragma once

#include "Json/JsonCoding.h"

// A personal backup is a folder with the clipboard history and a user-data archive. Its manifest lists every other file
// in it, and it is trusted only if it holds exactly those. Only a self-check makes these: what the user exports is a
// DravlinUserDataArchive.

struct PersonalStableArchiveFile {
    QString relativePath;
    qint64 byteSize = 0;
    QString sha256;

    static constexpr auto jsonFields()
    {
        using Self = PersonalStableArchiveFile;
        return std::tuple(Json::Field("relativePath", &Self::relativePath), Json::Field("byteSize", &Self::byteSize),
            Json::Field("sha256", &Self::sha256));
    }
    bool operator==(const PersonalStableArchiveFile&) const = default;
};

struct PersonalStableArchiveManifest {
    static constexpr QLatin1StringView fileName{"manifest.json"};
    static constexpr qint64 currentFormatVersion = 1;

    qint64 formatVersion = currentFormatVersion;
    Date createdAt;
    qint64 clipboardSchemaVersion = 0;
    qint64 userDataArchiveFormatVersion = 0;
    QList<PersonalStableArchiveFile> files;

    static constexpr auto jsonFields()
    {
        using Self = PersonalStableArchiveManifest;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion),
            Json::Field("createdAt", &Self::createdAt),
            Json::Field("clipboardSchemaVersion", &Self::clipboardSchemaVersion),
            Json::Field("userDataArchiveFormatVersion", &Self::userDataArchiveFormatVersion),
            Json::Field("files", &Self::files));
    }
    bool operator==(const PersonalStableArchiveManifest&) const = default;
};

// What a sound archive holds, without its manifest.
struct PersonalStableArchiveValidation {
    qsizetype fileCount = 0;
    qint64 totalBytes = 0;
    qint64 clipboardSchemaVersion = 0;

    bool operator==(const PersonalStableArchiveValidation&) const = default;
};

enum class PersonalStableArchiveError {
    // These carry the version found,
    unsupportedFormatVersion,
    unsupportedClipboardSchemaVersion,
    unsupportedUserDataArchiveFormatVersion,
    // these a path within the archive or the name of a folder to restore into,
    unsafePath,
    symlinkRejected, // "archive-root" for a link on the way to the archive
    missingFile,
    sizeMismatch,
    checksumMismatch,
    nonEmptyRestoreTarget,
    // and these nothing.
    destinationExists,
    archiveTooLarge,
    tooManyFiles,
    manifestMissing,
    corruptManifest, // also where the folder holds other files than it lists
    restoredClipboardUnhealthy,
    restoredAttachmentUnavailable
};
