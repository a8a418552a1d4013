#include "Clipboard/ClipboardSearchQuery.h"

#include <algorithm>

ClipboardSearchQuery ClipboardSearchQuery::normalized() const
{
    ClipboardSearchQuery query = *this;
    if (text) {
        const QString trimmed = text->trimmed();
        query.text = trimmed.isEmpty() ? std::nullopt : std::optional(trimmed);
    }
    query.limit = std::clamp<qint64>(limit, 1, maximumLimit);
    query.offset = std::clamp<qint64>(offset, 0, maximumOffset);
    return query;
}
