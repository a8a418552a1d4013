#pragma once

#include "Network/BoundedHTTP.h"

enum class DownloadError {
    httpStatus, // carries it; a redirect is one as well
    sizeMismatch, // carries the expected size and the announced or real one
    digestMismatch
};

// A document that fits into memory. Anything but a 200 ends as DownloadError::httpStatus, the rest as in BoundedHTTP.
QByteArray downloadDocument(const HTTPRequest&, const HTTPLimits&, std::stop_token = {});

// A file whose size and digest are known before it is asked for.
struct HTTPDownload {
    HTTPRequest request;
    qint64 sizeBytes;
    QString sha256; // 64 lower-case digits
    std::chrono::milliseconds idle; // without any progress
    std::optional<std::chrono::milliseconds> total = {};

    // The path shows nothing new until all of the file is there, checked and on the disk; after any failure nothing is
    // left beside it either. Readable by the user alone. Blocks, and throws DownloadError, FileError and what
    // BoundedHTTP does, which is responseTooLarge for a longer file of unannounced length.
    void save(const QString& path, std::stop_token = {}) const;
};
