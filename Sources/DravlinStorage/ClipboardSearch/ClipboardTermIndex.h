#pragma once

#include <QString>

#include <string>

class DatabaseConnection;

// The table of search terms. Everything here runs inside a transaction of the caller's.
namespace ClipboardTermIndex {

// True of the terms without blanks. They have an index of their own, which SQLite only takes for these very words.
extern const std::string isHalfSentence;

// Derives the terms of one item anew, from its texts as they are now.
void replace(DatabaseConnection& connection, const QString& itemID);
// Does so for all items and answers how many there are.
qint64 rebuild(DatabaseConnection& connection);
// Earlier versions derived other terms from some letters. Derives the next thousand of them anew, and answers whether
// there were any.
bool writeNextTermsAsTyped(DatabaseConnection& connection);
// Keeps count of the indexed items. Every change of the index ends with it.
void addToItemCount(DatabaseConnection& connection, qint64 change);

}
