#include "System/HTTPDownload.h"

#include "Base/Files.h"
#include "Base/SHA256.h"

void HTTPDownload::save(const QString& path, std::stop_token stop) const
{
    const auto requireSize = [this](qint64 size) {
        if (size != sizeBytes)
            throw Error(DownloadError::sizeMismatch, {sizeBytes, size});
    };
    Files::write(path, [&](const Files::TakePiece& take) {
        SHA256::Hash hash;
        qint64 received = 0;
        const auto checkHead = [&](const HTTPHead& head) {
            if (head.status != 200)
                throw Error(DownloadError::httpStatus, {head.status});
            requireSize(head.declaredLength.value_or(sizeBytes));
        };
        const auto takeBody = [&](const QByteArray& piece) {
            take(piece);
            hash.add(piece);
            received += piece.size();
            if (progress)
                progress(received);
        };
        BoundedHTTP::stream(request, {sizeBytes, idle, total}, {checkHead, takeBody}, stop);
        requireSize(received);
        if (hash.hex() != sha256)
            throw Error(DownloadError::digestMismatch);
    });
}
