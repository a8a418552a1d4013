#include "Network/HTTPDownload.h"

#include "Base/Files.h"
#include "Base/SHA256.h"

namespace {

void requireSuccess(const HTTPHead& head) { require(head.status == 200, DownloadError::httpStatus, {head.status}); }

}

QByteArray downloadDocument(const HTTPRequest& request, const HTTPLimits& limits, std::stop_token stop)
{
    QByteArray document;
    const HTTPSink sink{requireSuccess, [&document](const QByteArray& piece) { document += piece; }};
    BoundedHTTP::stream(request, limits, sink, std::move(stop));
    return document;
}

void HTTPDownload::save(const QString& path, std::stop_token stop) const
{
    const auto requireSize = [this](qint64 size) {
        require(size == sizeBytes, DownloadError::sizeMismatch, {sizeBytes, size});
    };
    Files::write(path, [&](const Files::TakePiece& take) {
        SHA256::Hash hash;
        qint64 received = 0;
        const auto checkHead = [&](const HTTPHead& head) {
            requireSuccess(head);
            requireSize(head.declaredLength.value_or(sizeBytes));
        };
        const auto takeBody = [&](const QByteArray& piece) {
            take(piece);
            hash.add(piece);
            received += piece.size();
        };
        BoundedHTTP::stream(request, {sizeBytes, idle, total}, {checkHead, takeBody}, stop);
        requireSize(received);
        require(hash.hex() == sha256, DownloadError::digestMismatch);
    });
}
