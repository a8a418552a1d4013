#pragma once

#include "Base/Error.h"

#include <QString>

enum class DesktopFileError { notOpened }; // carries the path and the desktop's reason

// What the desktop does with the user's files and folders. Calls block and may come from any thread.
namespace DesktopFiles {

// In the application that the user prefers for this kind of file, without waiting for it. Throws DesktopFileError.
void open(const QString& path);
// Shows it among its neighbours in the file manager. Throws DesktopFileError.
void reveal(const QString& path);

}
