#pragma once

#include "ClipboardSearch/ClipboardSearchQuery.h"

#include <QStringList>

class DatabaseConnection;

namespace ClipboardSearch {

// One page of the items that the query asks for, in its order. The terms are those of its text; an item has to have one
// that begins with each of them.
QList<StoredClipboardItem> page(
    DatabaseConnection& connection, const ClipboardSearchQuery& query, const QStringList& terms);

}
