#pragma once

#include "Json/JsonCoding.h"

enum class DravlinUpdateChannel { privateBeta, publicBeta, stable };
template <>
inline constexpr auto rawValues<DravlinUpdateChannel> =
    std::array{QLatin1StringView("private-beta"), QLatin1StringView("public-beta"), QLatin1StringView("stable")};

// The build that a feed offers.
struct DravlinUpdateTarget {
    QString version;
    qint64 build = 0;
    QString url;
    QString sha256;
    qint64 sizeBytes = 0;
    bool notarized = false;

    static constexpr auto jsonFields()
    {
        using Self = DravlinUpdateTarget;
        return std::tuple(Json::Field("version", &Self::version), Json::Field("build", &Self::build),
            Json::Field("url", &Self::url), Json::Field("sha256", &Self::sha256),
            Json::Field("sizeBytes", &Self::sizeBytes), Json::Field("notarized", &Self::notarized));
    }
    bool operator==(const DravlinUpdateTarget&) const = default;
};

// The way back to an older build.
struct DravlinRollbackTarget {
    qint64 build = 0;
    bool requiresExplicitUserAction = true;

    static constexpr auto jsonFields()
    {
        using Self = DravlinRollbackTarget;
        return std::tuple(Json::Field("build", &Self::build),
            Json::Field("requiresExplicitUserAction", &Self::requiresExplicitUserAction));
    }
    bool operator==(const DravlinRollbackTarget&) const = default;
};

struct DravlinUpdatePolicy {
    bool automaticInstall = false;
    bool allowDowngrade = false;
    QString requireDeveloperIDTeam;
    bool requireNotarized = true;

    static constexpr auto jsonFields()
    {
        using Self = DravlinUpdatePolicy;
        return std::tuple(Json::Field("automaticInstall", &Self::automaticInstall),
            Json::Field("allowDowngrade", &Self::allowDowngrade),
            Json::Field("requireDeveloperIDTeam", &Self::requireDeveloperIDTeam),
            Json::Field("requireNotarized", &Self::requireNotarized));
    }
    bool operator==(const DravlinUpdatePolicy&) const = default;
};

// What an update feed says: the newest build of one channel. DravlinUpdateValidationPolicy tells whether to believe it.
struct DravlinUpdateManifest {
    qint64 schemaVersion = 1;
    QString product;
    QString bundleIdentifier;
    QString teamIdentifier;
    DravlinUpdateChannel channel = DravlinUpdateChannel::privateBeta;
    DravlinUpdateTarget target;
    std::optional<DravlinRollbackTarget> rollback = std::nullopt;
    DravlinUpdatePolicy policy;

    static constexpr auto jsonFields()
    {
        using Self = DravlinUpdateManifest;
        return std::tuple(Json::Field("schemaVersion", &Self::schemaVersion), Json::Field("product", &Self::product),
            Json::Field("bundleIdentifier", &Self::bundleIdentifier),
            Json::Field("teamIdentifier", &Self::teamIdentifier), Json::Field("channel", &Self::channel),
            Json::Field("target", &Self::target), Json::Field("rollback", &Self::rollback),
            Json::Field("policy", &Self::policy));
    }
    bool operator==(const DravlinUpdateManifest&) const = default;
};
