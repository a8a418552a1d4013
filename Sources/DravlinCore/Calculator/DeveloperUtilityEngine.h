#pragma once

#include "Base/Date.h"
#include "Base/Error.h"

#include <QString>

struct DeveloperUtilityResult {
    QString title; // the name of the conversion
    QString output; // what the user copies
    QString detail; // how it was made

    bool operator==(const DeveloperUtilityResult&) const = default;
};

enum class DeveloperUtilityError {
    unsupportedCommand,
    missingInput,
    invalidBase64,
    invalidURLEncoding,
    invalidJSON,
    invalidTimestamp,
    inputTooLarge
};

// Small developer questions typed into the launcher: "uuid", "timestamp 0", "base64 decode SGVsbG8=", "sha256 abc".
namespace DeveloperUtilityEngine {

// Throws DeveloperUtilityError.
DeveloperUtilityResult run(const QString& input, Date now);

}
