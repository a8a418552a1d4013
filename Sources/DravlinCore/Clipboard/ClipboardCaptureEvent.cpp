#include "Clipboard/ClipboardCaptureEvent.h"

QString ClipboardColorContent::canonicalHex() const
{
    const QString opaque = QString::asprintf("#%02X%02X%02X", red, green, blue);
    return alpha == 255 ? opaque : opaque + QString::asprintf("%02X", alpha);
}
