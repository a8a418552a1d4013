#pragma once

class QWidget;

// The rounded plate that windows without a frame stand on.
void paintSurface(QWidget& window);
// For a translucent window with that surface, each time before it is shown: compositors come and go.
void roundCorners(QWidget& window);
