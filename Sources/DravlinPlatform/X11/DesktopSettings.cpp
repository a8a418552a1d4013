#include "X11/DesktopSettings.h"

#include "X11/KeptConnection.h"

#include <QDataStream>
#include <QIODevice>

namespace {

QByteArray readBytes(QDataStream& stream, quint32 length)
{
    const qint64 there = std::min<qint64>(length, stream.device()->bytesAvailable());
    QByteArray bytes = stream.device()->read(there);
    const int padding = int(-there & 3);
    stream.skipRawData(padding);
    return bytes;
}

QVariant readValue(QDataStream& stream, quint8 kind)
{
    enum Kind { number, text, color };
    quint32 first = 0;
    stream >> first;
    if (kind == number)
        return qint32(first);
    if (kind == text)
        return QString::fromUtf8(readBytes(stream, first));
    stream.skipRawData(4);
    return {};
}

}

QVariantMap X11::desktopSettings()
{
    const KeptConnection connection;
    const xcb_window_t teller = connection->selectionOwner("_XSETTINGS_S0");
    if (teller == XCB_WINDOW_NONE)
        return {};
    QDataStream stream(connection->property(teller, "_XSETTINGS_SETTINGS"));
    quint8 isBigEndian = 0;
    stream >> isBigEndian;
    stream.setByteOrder(isBigEndian ? QDataStream::BigEndian : QDataStream::LittleEndian);
    stream.skipRawData(7); // a serial number
    quint32 count = 0;
    stream >> count;

    QVariantMap settings;
    for (; count > 0 && !stream.atEnd(); --count) {
        quint8 kind = 0;
        quint16 nameLength = 0;
        stream >> kind;
        stream.skipRawData(1);
        stream >> nameLength;
        const QByteArray name = readBytes(stream, nameLength);
        stream.skipRawData(4); // when it last changed
        settings.insert(QString::fromUtf8(name), readValue(stream, kind));
    }
    return settings;
}
