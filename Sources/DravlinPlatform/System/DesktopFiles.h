#pragma once

#include <QString>

// What the desktop does with the user's files and folders. Calls block and may come from any thread.
namespace DesktopFiles {

// Shows it among its neighbours in the file manager. Throws LaunchError.
void reveal(const QString& path);

}
