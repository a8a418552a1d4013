#include "Updates/DravlinUpdateValidationPolicy.h"

#include "Base/Error.h"

using namespace Qt::StringLiterals;
using enum DravlinUpdateValidationError;

namespace {

constexpr quint16 httpsPort = 443;

void require(bool holds, DravlinUpdateValidationError otherwise)
{
    if (!holds)
        throw Error(otherwise);
}

bool isSafeVersion(const QString& version)
{
    const auto isAllowed = [](QChar unit) {
        return unit.unicode() < 0x80 && (unit.isLetterOrNumber() || "._-"_L1.contains(unit));
    };
    return !version.isEmpty() && version.size() <= 64 && std::ranges::all_of(version, isAllowed);
}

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
    require(isSafeVersion(target.version), version);
    require(target.build > currentBuild && target.build <= std::numeric_limits<qint32>::max(), build);
    require(isSafeTarget(target.url, manifestURL), url);
    require(isSHA256(target.sha256), digest);
    require(target.sizeBytes >= 1 && target.sizeBytes <= maximumArtifactBytes, size);
    require(target.notarized, notarization);
    require(isAcceptable(manifest.policy), policy);
    require(!way || (way->requiresExplicitUserAction && way->build >= 1 && way->build < target.build), rollback);
}

bool DravlinUpdateValidationPolicy::isSafeHTTPSURL(const Address& url)
{
    const AddressComponents& parts = url.components();
    return url.hasScheme("https"_L1) && parts.host && !parts.host->isEmpty() && !parts.user && !parts.password
        && parts.port.value_or(httpsPort) == httpsPort && url.text().toUtf8().size() <= maximumURLBytes;
}

bool DravlinUpdateValidationPolicy::sameOrigin(const Address& lhs, const Address& rhs)
{
    const AddressComponents& left = lhs.components();
    const AddressComponents& right = rhs.components();
    return lhs.hasScheme("https"_L1) && rhs.hasScheme("https"_L1) && left.host && right.host
        && left.host->compare(*right.host, Qt::CaseInsensitive) == 0
        && left.port.value_or(httpsPort) == right.port.value_or(httpsPort);
}

bool DravlinUpdateValidationPolicy::isSHA256(const QString& text)
{
    const auto isDigit = [](QChar unit) { return (unit >= u'0' && unit <= u'9') || (unit >= u'a' && unit <= u'f'); };
    return text.size() == 64 && std::ranges::all_of(text, isDigit);
}
