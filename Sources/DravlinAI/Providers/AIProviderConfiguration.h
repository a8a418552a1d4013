#pragma once

#include "Json/JsonCoding.h"

// The providers that the user has set up, as "providers.json" holds them. Their keys are in the vault alone.

struct AIProviderID {
    QString rawValue;

    Json::Value toJson() const { return {rawValue}; }
    static AIProviderID fromJson(const Json::Value& value) { return {value.as<QString>()}; }
    std::strong_ordering operator<=>(const AIProviderID&) const = default;
};

// Any text, so that a file that names a driver of a later version is refused for that reason.
struct AIProviderDriverID {
    QString rawValue;

    static const AIProviderDriverID remoteOpenAICompatible;
    static const AIProviderDriverID localOpenAICompatible;

    Json::Value toJson() const { return {rawValue}; }
    static AIProviderDriverID fromJson(const Json::Value& value) { return {value.as<QString>()}; }
    std::strong_ordering operator<=>(const AIProviderDriverID&) const = default;
};
inline const AIProviderDriverID AIProviderDriverID::remoteOpenAICompatible{QStringLiteral("remote.openai-compatible")};
inline const AIProviderDriverID AIProviderDriverID::localOpenAICompatible{QStringLiteral("local.openai-compatible")};

enum class AIProviderCapability { textGeneration, chat };
template <>
inline constexpr auto rawValues<AIProviderCapability> =
    std::array{QLatin1StringView("text.generate"), QLatin1StringView("chat")};

enum class AIProviderEndpointPolicy { remoteHTTPS, localLoopback };

// What a driver demands of a provider.
struct AIProviderDriverPolicy {
    bool requiresCredential;
    bool requiresOutboundDisclosure; // the user's acceptance that prompts leave this computer
    AIProviderEndpointPolicy endpointPolicy;

    // Nothing for a driver that isn't supported.
    static std::optional<AIProviderDriverPolicy> policy(const AIProviderDriverID& driver);
};

struct AIProviderConfiguration {
    AIProviderID id; // also the account of its key
    QString displayName;
    AIProviderDriverID driverID;
    QString endpoint;
    QString model;
    std::set<AIProviderCapability> capabilities = {AIProviderCapability::textGeneration, AIProviderCapability::chat};
    bool isEnabled = false;
    std::optional<Date> outboundDisclosureAcceptedAt = std::nullopt;
    Date createdAt = currentDate();
    Date updatedAt = createdAt;

    bool isLocal() const { return driverID == AIProviderDriverID::localOpenAICompatible; }
    bool requiresCredential() const;

    static constexpr auto jsonFields()
    {
        using Self = AIProviderConfiguration;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("displayName", &Self::displayName),
            Json::Field("driverID", &Self::driverID), Json::Field("endpoint", &Self::endpoint),
            Json::Field("model", &Self::model), Json::Field("capabilities", &Self::capabilities),
            Json::Field("isEnabled", &Self::isEnabled),
            Json::Field("outboundDisclosureAcceptedAt", &Self::outboundDisclosureAcceptedAt),
            Json::Field("createdAt", &Self::createdAt), Json::Field("updatedAt", &Self::updatedAt));
    }
    bool operator==(const AIProviderConfiguration&) const = default;
};

struct AIProviderDocument {
    static constexpr qint64 currentFormatVersion = 1;

    qint64 formatVersion = currentFormatVersion;
    QList<AIProviderConfiguration> providers = {};
    std::optional<AIProviderID> defaultProviderID = std::nullopt;
    Date updatedAt = {};

    static constexpr auto jsonFields()
    {
        using Self = AIProviderDocument;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion),
            Json::Field("providers", &Self::providers), Json::Field("defaultProviderID", &Self::defaultProviderID),
            Json::Field("updatedAt", &Self::updatedAt));
    }
    bool operator==(const AIProviderDocument&) const = default;
};

struct AIProviderStatus {
    AIProviderConfiguration configuration;
    bool hasCredential = false;

    const AIProviderID& id() const { return configuration.id; }
    // Whether it can take requests now, of whichever kinds it offers.
    bool isReady() const;

    bool operator==(const AIProviderStatus&) const = default;
};
