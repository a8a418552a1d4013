#pragma once

#include <QStringList>

// What storing one capture event did.
struct ClipboardPersistResult {
    QStringList insertedItemIDs;
    QStringList deduplicatedItemIDs; // one entry for each content that was there already, so an identifier can repeat
    QStringList attachmentIDs; // of the inserted items, each once, sorted
    qint64 insertedByteCount = 0;

    bool operator==(const ClipboardPersistResult&) const = default;
};

// What a deletion did. The constructor sorts the paths.
struct ClipboardHistoryMutationResult {
    ClipboardHistoryMutationResult(qint64 itemCount, const QStringList& removedPaths, const QStringList& orphanedPaths);

    qint64 deletedItemCount;
    QStringList removedAttachmentPaths;
    QStringList orphanedAttachmentPaths; // files that nothing names any more but that could not be removed

    bool operator==(const ClipboardHistoryMutationResult&) const = default;
};

// Which attachment files went because nothing named them. The constructor sorts the paths.
struct OrphanCleanupResult {
    explicit OrphanCleanupResult(const QStringList& paths);

    QStringList removedPaths;

    bool operator==(const OrphanCleanupResult&) const = default;
};
