#include "Recording/NativeColor.h"

#include "X11/DesktopError.h"

#include <array>

namespace {

using Channels = std::array<quint16, 4>;

}

QByteArray NativeColor::toRGBA8(const QByteArray& native)
{
    if (native.size() != sizeof(Channels))
        throw Error(DesktopError::refused);
    Channels channels;
    std::memcpy(channels.data(), native.constData(), sizeof channels);
    QByteArray bytes;
    for (const quint16 channel : channels)
        bytes.append(char((channel * 255U + 0x7FFF) / 0xFFFF));
    return bytes;
}

QByteArray NativeColor::from(const ClipboardColorContent& color)
{
    // 0x33 becomes 0x3333
    const Channels channels = {quint16(color.red * 0x101), quint16(color.green * 0x101), quint16(color.blue * 0x101),
        quint16(color.alpha * 0x101)};
    return QByteArray(reinterpret_cast<const char*>(channels.data()), sizeof channels);
}
