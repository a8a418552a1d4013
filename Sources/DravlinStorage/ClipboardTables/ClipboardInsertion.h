#pragma once

#include "ClipboardRecords/ClipboardStorageResults.h"
#include "ClipboardRecords/StoredAttachment.h"
#include "ClipboardRecords/StoredClipboardItem.h"

class DatabaseConnection;

struct PendingStoredAttachment {
    StoredAttachmentRole role;
    AttachmentDescriptor descriptor;
};

// A new row of the history. It starts unused, unpinned and no favourite; an image waits for its text to be recognised.
struct PendingStoredItem {
    QString id;
    StoredClipboardContentKind contentKind;
    std::optional<QString> normalizedText = {};
    std::optional<QString> sourceBundleID = {};
    std::optional<QString> sourceDisplayName = {};
    QString contentHash;
    QString fingerprintVersion;
    Date createdAt;
    Date lastCapturedAt;
    qint64 captureCount = 1;
    qint64 byteSize = 0;
    std::optional<QString> utType = {};
    QString metadataJSON;
    QList<PendingStoredAttachment> attachments = {};
};

// What is stored already was copied again.
struct DuplicateTouch {
    QString itemID;
    qint64 additionalCaptureCount = 1;
    Date lastCapturedAt; // an earlier one than the stored changes nothing
    std::optional<QString> spelling = {}; // takes the place of the one before
};

// How captures enter the history. Everything here runs inside a transaction of the caller's.
namespace ClipboardInsertion {

void touch(DatabaseConnection& connection, const QList<DuplicateTouch>& touches);
ClipboardPersistResult insert(DatabaseConnection& connection, const QList<PendingStoredItem>& items);

}
