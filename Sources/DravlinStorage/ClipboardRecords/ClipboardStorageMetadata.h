#pragma once

#include "ClipboardRecords/StoredAttachment.h"
#include "Json/JsonCoding.h"

// Where a row of the history came from, kept beside it as JSON.
struct ClipboardStorageMetadataV2 {
    qint64 schemaVersion = 2;
    qint64 captureChangeCount = 0;
    qint64 captureContentIndex = 0; // the place of the content in its capture event
    QString fingerprintVersion;
    QList<StoredAttachmentRole> attachmentRoles; // in the order of writing
    std::optional<QString> spelling; // of a colour that was copied as a text

    // Of a stored document; none also where that can't be read.
    static std::optional<QString> spellingIn(const QString& json);

    static constexpr auto jsonFields()
    {
        using Self = ClipboardStorageMetadataV2;
        return std::tuple(Json::Field("schemaVersion", &Self::schemaVersion),
            Json::Field("captureChangeCount", &Self::captureChangeCount),
            Json::Field("captureContentIndex", &Self::captureContentIndex),
            Json::Field("fingerprintVersion", &Self::fingerprintVersion),
            Json::Field("attachmentRoles", &Self::attachmentRoles), Json::Field("spelling", &Self::spelling));
    }
};
