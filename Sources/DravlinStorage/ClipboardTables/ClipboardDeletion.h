#pragma once

#include "Clipboard/SQLiteClipboardRepository.h"

class DatabaseConnection;

// How rows leave the history. Everything here runs inside a transaction of the caller's.
namespace ClipboardDeletion {

RepositoryHistoryDeleteResult deleteItem(DatabaseConnection& connection, const QString& id);
RepositoryHistoryDeleteResult clear(DatabaseConnection& connection, const ClipboardDeleteCriteria& criteria);
RepositoryHistoryDeleteResult applyRetention(
    DatabaseConnection& connection, const ClipboardRetentionPolicy& policy, Date now);

}
