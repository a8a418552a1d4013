#pragma once

#include "Gallery/ExtensionSDKGallery.h"

#include <chrono>
#include <stop_token>

enum class SDKExtensionGalleryClientError {
    httpStatus, // carries it
    invalidGalleryURL,
    indexTooLarge,
    invalidIndex,
    unsafeArtifactURL,
    artifactTooLarge,
    artifactSizeMismatch,
    artifactDigestMismatch,
    stagingUnavailable
};
QString describe(const Error<SDKExtensionGalleryClientError>& error);

// An envelope that lies in the staging folder.
struct SDKExtensionGalleryDownload {
    ExtensionSDKGalleryEntryV1 entry;
    QString filePath;

    bool operator==(const SDKExtensionGalleryDownload&) const = default;
};

// How long the gallery may take.
struct SDKExtensionGalleryPatience {
    std::chrono::milliseconds idleCheck = std::chrono::seconds(15); // without any progress
    std::chrono::milliseconds idleDownload = std::chrono::seconds(30);
    std::chrono::milliseconds total = std::chrono::seconds(45); // for each of them
};

// Asks the publisher's gallery, and nobody else. Its calls block, and throw SDKExtensionGalleryClientError for what a
// server said, else what BoundedHTTP and Files do.
class SDKExtensionGalleryClient {
public:
    static Address officialIndexURL();

    explicit SDKExtensionGalleryClient(const Address& indexURL = officialIndexURL(),
        const QString& stagingRoot = defaultStagingRoot(), const SDKExtensionGalleryPatience& patience = {});

    ExtensionSDKGalleryIndexV1 checkGallery(std::stop_token = {}) const;
    SDKExtensionGalleryDownload downloadForReview(const ExtensionSDKGalleryEntryV1& entry, std::stop_token = {}) const;

    // Gives the contents of the file, which are what the entry promises.
    static QByteArray verifyArtifactFile(const QString& path, const ExtensionSDKGalleryEntryV1& entry);
    static void removeStagedDownload(const SDKExtensionGalleryDownload& download);

private:
    static QString defaultStagingRoot();
    bool isFromGallery(const Address& url) const;

    Address m_indexURL;
    QString m_stagingRoot;
    SDKExtensionGalleryPatience m_patience;
};
