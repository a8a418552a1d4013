#include "ClipboardSearch/ClipboardSearchQuery.h"

#include "Text/Words.h"

#include <algorithm>

ClipboardSearchQuery ClipboardSearchQuery::normalized() const
{
    ClipboardSearchQuery query = *this;
    query.text = trimmedUnlessBlank(text);
    query.limit = std::clamp<qint64>(limit, 1, maximumLimit);
    query.offset = std::clamp<qint64>(offset, 0, maximumOffset);
    return query;
}
