#include "Updates/DravlinUpdateValidationPolicy.h"

#include "Base/Error.h"
#include "Base/SHA256.h"
#include "Text/BoundedText.h"
#include "Text/Identifier.h"

using namespace Qt::StringLiterals;
using enum DravlinUpdateValidationError;

namespace {

bool isSafeTarget(const QString& text, const Address& manifestURL)
{
    using namespace DravlinUpdateValidationPolicy;
    const auto url = Address::parse(text);
    return url && isSafeHTTPSURL(*url) && isSafeHTTPSURL(manifestURL) && sameOrigin(manifestURL, *url);
}

bool isAcceptable(const DravlinUpdatePolicy& policy)
{
    return !policy.automaticInstall && !policy.allowDowngrade && policy.requireNotarized
        && policy.requireDeveloperIDTeam == DravlinUpdateValidationPolicy::teamIdentifier;
}

}

void DravlinUpdateValidationPolicy::validate(const DravlinUpdateManifest& manifest, qint64 currentBuild,
    const Address& manifestURL, DravlinUpdateChannel expectedChannel)
{
    const DravlinUpdateTarget& target = manifest.target;
    const auto& way = manifest.rollback;
    require(manifest.schemaVersion == schemaVersion, schema);
    require(manifest.product == product && manifest.bundleIdentifier == bundleIdentifier
            && manifest.teamIdentifier == teamIdentifier,
        productIdentity);
    require(manifest.channel == expectedChannel, channel);
    require(isIdentifier(target.version, 64), version);
    require(target.build > currentBuild && target.build <= std::numeric_limits<qint32>::max(), build);
    require(isSafeTarget(target.url, manifestURL), url);
    require(SHA256::isHex(target.sha256), digest);
    require(target.sizeBytes >= 1 && target.sizeBytes <= maximumArtifactBytes, size);
    require(target.notarized, notarization);
    require(isAcceptable(manifest.policy), policy);
    require(!way || (way->requiresExplicitUserAction && way->build >= 1 && way->build < target.build), rollback);
}

bool DravlinUpdateValidationPolicy::isSafeHTTPSURL(const Address& url)
{
    return url.isPlainHTTPS() && fits(url.text(), maximumURLBytes);
}

bool DravlinUpdateValidationPolicy::sameOrigin(const Address& lhs, const Address& rhs)
{
    return lhs.hasScheme("https"_L1) && lhs.components().host && lhs.hasOriginOf(rhs);
}
