#include "Base/PathBytes.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace {

constexpr QLatin1StringView addressStart = "file://"_L1;

constexpr char16_t firstStandIn = 0xDC00; // of the byte 0; only those from 128 on occur

qsizetype lengthOfFirstCharacter(QByteArrayView bytes)
{
    constexpr qsizetype longest = 4;
    for (qsizetype length = 1; length <= std::min(longest, bytes.size()); ++length) {
        if (bytes.first(length).isValidUtf8())
            return length;
    }
    return 0;
}

}

QString pathFromBytes(QByteArrayView bytes)
{
    if (bytes.isValidUtf8())
        return QString::fromUtf8(bytes);
    QString path;
    while (!bytes.isEmpty()) {
        const qsizetype length = lengthOfFirstCharacter(bytes);
        path += length > 0 ? QString::fromUtf8(bytes.first(length)) : QString(QChar(firstStandIn + uchar(bytes[0])));
        bytes = bytes.sliced(std::max<qsizetype>(length, 1));
    }
    return path;
}

QByteArray bytesOfPath(const QString& path)
{
    if (path.isValidUtf16())
        return QFile::encodeName(path);
    QByteArray bytes;
    for (qsizetype index = 0; index < path.size(); ++index) {
        const QChar character = path[index];
        if (character.isHighSurrogate() && index + 1 < path.size())
            bytes += QStringView(path).sliced(index++, 2).toUtf8();
        else if (character.isLowSurrogate())
            bytes += char(character.unicode() - firstStandIn);
        else
            bytes += QStringView(&character, 1).toUtf8();
    }
    return bytes;
}

QString readablePath(const QString& path) { return path.isValidUtf16() ? path : QString::fromUtf8(bytesOfPath(path)); }

QString storedPath(const QString& path)
{
    return path.isValidUtf16() ? path : addressStart + QString::fromLatin1(bytesOfPath(path).toPercentEncoding("/"));
}

QString pathFromStored(const QString& stored)
{
    if (!stored.startsWith(addressStart))
        return stored;
    return pathFromBytes(QByteArray::fromPercentEncoding(stored.sliced(addressStart.size()).toUtf8()));
}
