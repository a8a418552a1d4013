#pragma once

#include <QString>

// What the desktop does with the user's files and folders. Calls block and may come from any thread.
namespace DesktopFiles {

// Shows it among its neighbours in the file manager. Throws LaunchError.
void reveal(const QString& path);

// A folder, or a file that opening only shows. Not a program, a script that may run or a desktop entry: the application
// that the desktop prefers for those may run them. Nor what can't be read.
bool isDocument(const QString& path);

}
