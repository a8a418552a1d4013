#pragma once

#include "Base/Address.h"
#include "Gallery/ExtensionSDKGalleryEnvelope.h"
#include "Gallery/ExtensionSDKGalleryIndex.h"

enum class ExtensionSDKGalleryValidationError {
    unsupportedSchema, // carries the version
    unsupportedEnvelope, // carries the version

    tooManyEntries,
    invalidEntryID,
    duplicateEntryID,
    invalidName,
    invalidVersion,
    invalidSummary,
    invalidPublisher,
    invalidMinimumBuild,
    invalidArtifactURL,
    invalidArtifactSize,
    invalidArtifactDigest,

    payloadCount,
    payloadPath,
    duplicatePayloadPath,
    payloadEncoding,
    payloadSizeMismatch,
    payloadInventoryMismatch
};

// What the gallery may offer.
namespace ExtensionSDKGalleryV1 {

inline constexpr qint64 schemaVersion = 1;
inline constexpr qint64 envelopeFormatVersion = 1;
inline constexpr qsizetype maximumEntries = 256;
inline constexpr qint64 maximumIndexBytes = 512 * 1024;
inline constexpr qint64 maximumArtifactBytes = 16 * 1024 * 1024; // of an envelope, and of all files in it
inline constexpr qsizetype maximumNameBytes = 512;
inline constexpr qsizetype maximumSummaryBytes = 4096;
inline constexpr qsizetype maximumURLBytes = 2048;

// Both throw the first rule that is broken, as an ExtensionSDKGalleryValidationError.
void validate(const ExtensionSDKGalleryIndexV1& index);
// The digests of the files and the signature are for whoever unpacks it.
void validate(const ExtensionSDKGalleryEnvelopeV1& envelope);

bool isSafeHTTPSURL(const Address& url);
bool sameOrigin(const Address& left, const Address& right);

}
