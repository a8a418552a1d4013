#pragma once

#include "Catalogs/SDKExtensionPackageVerifier.h"

// What Dravlin keeps about JavaScript extensions, beside their health.

namespace SDKExtensionRecords {

inline constexpr qsizetype maximumCount = 128; // in each of the documents

}

struct SDKExtensionSettingsDocument {
    qint64 formatVersion = 1;
    std::set<QString> disabledExtensionIDs;

    bool isUsable() const
    {
        return formatVersion == 1 && disabledExtensionIDs.size() <= SDKExtensionRecords::maximumCount;
    }

    static constexpr auto jsonFields()
    {
        using Self = SDKExtensionSettingsDocument;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion),
            Json::Field("disabledExtensionIDs", &Self::disabledExtensionIDs));
    }
};

struct SDKExtensionPublisherTrustRecord {
    QString publisherID;
    QString publisherName;
    QString publicKeyBase64;
    QString fingerprint;
    Date trustedAt;

    static constexpr auto jsonFields()
    {
        using Self = SDKExtensionPublisherTrustRecord;
        return std::tuple(Json::Field("publisherID", &Self::publisherID),
            Json::Field("publisherName", &Self::publisherName), Json::Field("publicKeyBase64", &Self::publicKeyBase64),
            Json::Field("fingerprint", &Self::fingerprint), Json::Field("trustedAt", &Self::trustedAt));
    }
    bool operator==(const SDKExtensionPublisherTrustRecord&) const = default;
};

// What the package declared from which an extension was installed.
struct SDKExtensionSignedOriginRecord {
    QString extensionID;
    QString extensionVersion;
    SDKExtensionPublisherDescriptor publisher;
    QList<ExtensionSDKPackageFileV1> files;

    static constexpr auto jsonFields()
    {
        using Self = SDKExtensionSignedOriginRecord;
        return std::tuple(Json::Field("extensionID", &Self::extensionID),
            Json::Field("extensionVersion", &Self::extensionVersion), Json::Field("publisher", &Self::publisher),
            Json::Field("files", &Self::files));
    }
    bool operator==(const SDKExtensionSignedOriginRecord&) const = default;
};

// The publishers that the user trusts, or the signed extensions, by their identifiers.
template <typename Record>
struct SDKExtensionRecordDocument {
    qint64 formatVersion = 1;
    QMap<QString, Record> records;

    bool isUsable() const { return formatVersion == 1 && records.size() <= SDKExtensionRecords::maximumCount; }
    bool hasRoomFor(const QString& id) const
    {
        return records.size() < SDKExtensionRecords::maximumCount || records.contains(id);
    }

    static constexpr auto jsonFields()
    {
        using Self = SDKExtensionRecordDocument;
        return std::tuple(Json::Field("formatVersion", &Self::formatVersion), Json::Field("records", &Self::records));
    }
};
using SDKExtensionPublisherTrustDocument = SDKExtensionRecordDocument<SDKExtensionPublisherTrustRecord>;
using SDKExtensionSignedOriginDocument = SDKExtensionRecordDocument<SDKExtensionSignedOriginRecord>;
