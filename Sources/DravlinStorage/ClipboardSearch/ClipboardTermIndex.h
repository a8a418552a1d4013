#pragma once

#include <QString>

class DatabaseConnection;

// The table of search terms. Everything here runs inside a transaction of the caller's.
namespace ClipboardTermIndex {

// Derives the terms of one item anew, from its texts as they are now.
void replace(DatabaseConnection& connection, const QString& itemID);
// Does so for all items and answers how many there are.
qint64 rebuild(DatabaseConnection& connection);
// Earlier versions kept the letters of `missingKeys` in their terms. Changes the next thousand of them, and answers
// whether there were any.
bool writeNextTermsAsTyped(DatabaseConnection& connection);
// Keeps count of the indexed items. Every change of the index ends with it.
void addToItemCount(DatabaseConnection& connection, qint64 change);

}
