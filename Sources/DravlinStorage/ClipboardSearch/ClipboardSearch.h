#pragma once

#include "ClipboardSearch/ClipboardSearchQuery.h"

#include <QStringList>

#include <functional>

class DatabaseConnection;

namespace ClipboardSearch {

// One page of the items that the query asks for, in its order. The terms are those of its text. An item has to have
// each of them: where one of its own begins, also behind an article, or anywhere in half a sentence.
QList<StoredClipboardItem> page(
    DatabaseConnection& connection, const ClipboardSearchQuery& query, const QStringList& terms);

// The same for a list, which shows only how a text begins. Some are megabytes long: they are cut, and `read` gets each
// of them whole, in UTF-8, for as long as it runs.
using LongTextReader = std::function<void(const QString& itemID, QByteArrayView text)>;
inline constexpr qsizetype longestBeginning = 8192;
QList<StoredClipboardItem> pageOfBeginnings(DatabaseConnection& connection, const ClipboardSearchQuery& query,
    const QStringList& terms, const LongTextReader& read);

}
