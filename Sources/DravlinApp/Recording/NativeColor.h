#pragma once

#include "Clipboard/ClipboardCaptureEvent.h"

// A colour as programs of this desktop copy it: 16 bits each for red, green, blue and alpha.
namespace NativeColor {

// One byte for each. Throws refused for what is no colour.
QByteArray toRGBA8(const QByteArray& native);
QByteArray from(const ClipboardColorContent& color);

}
