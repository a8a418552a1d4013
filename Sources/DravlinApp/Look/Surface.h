#pragma once

class QWidget;

// The rounded plate that windows without a frame stand on.
void paintSurface(QWidget& window);
// For a window with that surface, once it has its size.
void roundCorners(QWidget& window);
