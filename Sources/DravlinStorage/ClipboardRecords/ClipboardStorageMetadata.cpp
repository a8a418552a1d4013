#include "ClipboardRecords/ClipboardStorageMetadata.h"

std::optional<QString> ClipboardStorageMetadataV2::spellingIn(const QString& json)
{
    try {
        return Json::decode<ClipboardStorageMetadataV2>(json.toUtf8()).spelling;
    } catch (const AnyError&) {
        return std::nullopt;
    }
}
