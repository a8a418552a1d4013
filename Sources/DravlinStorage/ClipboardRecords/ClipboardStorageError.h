#pragma once

#include "Base/Error.h"

enum class ClipboardStorageError {
    unknownContentKind, // carries the stored text
    backupAttachmentUnavailable, // carries the relative path
    unsupportedSchemaVersion, // carries the version found
    invalidRetentionPolicy, // carries the name of the field
    copyBackPayloadUnavailable, // carries the item's identifier
    metadataEncodingFailed,
    backupIntegrityFailed
};
