#pragma once

class QWidget;

// The rounded plate that windows without a frame stand on.
void paintSurface(QWidget& window);
