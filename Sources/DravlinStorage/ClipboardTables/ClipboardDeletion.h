#pragma once

#include "ClipboardRecords/ClipboardDeleteCriteria.h"
#include "ClipboardRecords/ClipboardRetentionPolicy.h"
#include "ClipboardRecords/StoredAttachment.h"

#include <QList>

class DatabaseConnection;

struct RepositoryHistoryDeleteResult {
    qint64 deletedItemCount = 0;
    QList<StoredAttachmentRecord> attachmentsToRemove; // no item shows them any more; sorted by path

    bool operator==(const RepositoryHistoryDeleteResult&) const = default;
};

// How rows leave the history. Everything here runs inside a transaction of the caller's.
namespace ClipboardDeletion {

RepositoryHistoryDeleteResult deleteItem(DatabaseConnection& connection, const QString& id);
RepositoryHistoryDeleteResult clear(DatabaseConnection& connection, const ClipboardDeleteCriteria& criteria);
RepositoryHistoryDeleteResult applyRetention(
    DatabaseConnection& connection, const ClipboardRetentionPolicy& policy, Date now);

}
