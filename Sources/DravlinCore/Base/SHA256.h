#pragma once

#include <QCryptographicHash>
#include <QList>
#include <QString>

// The digest by which contents are found again.
namespace SHA256 {

inline QByteArray digest(QByteArrayView bytes) // 32 bytes
{
    return QCryptographicHash::hash(bytes, QCryptographicHash::Sha256);
}

// The digest as 64 lower-case hexadecimal digits.
inline QString hex(QByteArrayView bytes) { return QString::fromLatin1(digest(bytes).toHex()); }

// The same for contents in pieces, so that a large one needn't be copied to stand beside the others.
inline QString hex(const QList<QByteArray>& pieces)
{
    QCryptographicHash hash(QCryptographicHash::Sha256);
    for (const QByteArray& piece : pieces)
        hash.addData(piece);
    return QString::fromLatin1(hash.result().toHex());
}

}
