#pragma once

#include "Desktop/ApplicationWindows.h"

#include <QByteArray>

// As portals want to know it: the desktop's question then stands in front of the launcher, which would else cover it.
inline QByteArray askingWindow()
{
    const auto window = ApplicationWindows::active();
    return window && !window->isNative ? "x11:" + QByteArray::number(window->id, 16) : QByteArray();
}
