#pragma once

#include "Base/Error.h"

#include <QImage>

enum class WindowPictureError { captureFailed };

// What a window shows inside its frame, also where others cover it, and nothing of those. Its program has to draw it
// anew, which takes a tenth of a second. Throws captureFailed where that doesn't come about: the program hangs, or the
// window is minimised or gone.
QImage pictureOfWindow(quint32 window);
