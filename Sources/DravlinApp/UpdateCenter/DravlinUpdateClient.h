#pragma once

#include "Base/Address.h"
#include "Base/Error.h"
#include "Updates/DravlinUpdateManifest.h"

#include <stop_token>

enum class DravlinUpdateClientError {
    httpStatus, // carries it
    manifestInvalid, // carries the rule that the feed breaks
    artifactSizeMismatch, // carries the expected and the actual size
    invalidFeedURL,
    manifestTooLarge,
    artifactTooLarge,
    artifactDigestMismatch,
    downloadDirectoryUnavailable
};
QString describe(const Error<DravlinUpdateClientError>& error);

struct DravlinVerifiedUpdateDownload {
    QString path;
    QString version;
    qint64 build = 0;
};

// Asks the publisher's feed for a newer build, and saves that to the user's downloads once its size and digest are
// right. It installs, unpacks and opens nothing, and keeps nothing from one call to the next.
class DravlinUpdateClient {
public:
    static const Address& privateBetaFeedURL();

    explicit DravlinUpdateClient(const Address& feedURL = privateBetaFeedURL(),
        DravlinUpdateChannel channel = DravlinUpdateChannel::privateBeta);

    // Both block, and throw DravlinUpdateClientError, HTTPError, FileError or DravlinUpdateValidationError. Of the
    // last, the first call throws only `build`: the feed has nothing newer.
    DravlinUpdateManifest checkForUpdate(qint64 currentBuild, std::stop_token = {}) const;
    DravlinVerifiedUpdateDownload downloadVerifiedUpdate(
        const DravlinUpdateManifest& manifest, qint64 currentBuild, std::stop_token = {}) const;

private:
    QByteArray fetchManifest(const std::stop_token& stop) const;

    const Address m_feedURL;
    const DravlinUpdateChannel m_channel;
};
