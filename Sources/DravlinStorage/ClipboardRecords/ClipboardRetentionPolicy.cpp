#include "ClipboardRecords/ClipboardRetentionPolicy.h"

#include "ClipboardRecords/ClipboardStorageError.h"

#include <cmath>

using namespace Qt::StringLiterals;

void ClipboardRetentionPolicy::validate() const
{
    const auto require = [](bool isValid, const QString& field) {
        if (!isValid)
            throw Error(ClipboardStorageError::invalidRetentionPolicy, {field});
    };
    require(!maxAge || (std::isfinite(*maxAge) && *maxAge >= 0), u"maxAge"_s);
    require(!maxItemCount || *maxItemCount >= 0, u"maxItemCount"_s);
    require(!maxTotalBytes || *maxTotalBytes >= 0, u"maxTotalBytes"_s);
}
