#pragma once

#include "Clipboard/SQLiteClipboardRepository.h"

class DatabaseConnection;

// How captures enter the history. Everything here runs inside a transaction of the caller's.
namespace ClipboardInsertion {

void touch(DatabaseConnection& connection, const QList<DuplicateTouch>& touches);
ClipboardPersistResult insert(DatabaseConnection& connection, const QList<PendingStoredItem>& items);

}
