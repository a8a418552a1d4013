#pragma once

#include "Desktop/ApplicationWindows.h"

#include <QByteArray>

// As portals want to know the window that asks, which may be none: the desktop's question then stands in front of the
// launcher, which would else cover it.
inline QByteArray nameForPortal(const std::optional<ApplicationWindow>& window)
{
    return window && !window->isNative ? "x11:" + QByteArray::number(window->id, 16) : QByteArray();
}
