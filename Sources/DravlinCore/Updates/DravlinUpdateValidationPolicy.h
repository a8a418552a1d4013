#pragma once

#include "Base/Address.h"
#include "Base/Publisher.h"
#include "Updates/DravlinUpdateManifest.h"

enum class DravlinUpdateValidationError {
    schema,
    productIdentity,
    channel,
    version,
    build, // not newer than ours, which is no failure to the user
    url,
    digest,
    size,
    notarization,
    policy,
    rollback
};

// Which feeds Dravlin believes: those that offer a newer build of this very program, from where the feed itself came.
namespace DravlinUpdateValidationPolicy {

inline constexpr qint64 schemaVersion = 1;
inline constexpr QLatin1StringView product("Dravlin");
inline constexpr QLatin1StringView bundleIdentifier("com.quenzel.dravlin");
inline constexpr QStringView teamIdentifier = Publisher::teamIdentifier;
inline constexpr qint64 maximumManifestBytes = 128 * 1024;
inline constexpr qint64 maximumArtifactBytes = 2LL * 1024 * 1024 * 1024;
inline constexpr qsizetype maximumURLBytes = 2048;

// Throws the first rule that is broken, as a DravlinUpdateValidationError.
void validate(const DravlinUpdateManifest& manifest, qint64 currentBuild, const Address& manifestURL,
    DravlinUpdateChannel expectedChannel);

bool isSafeHTTPSURL(const Address& url);
bool sameOrigin(const Address& lhs, const Address& rhs); // over HTTPS

}
