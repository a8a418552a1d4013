#pragma once

#include <QString>

// What Flatpak tells of the programs that it runs, each of which sees a part of the user's files at most. All others
// have no sandbox here.
namespace Sandbox {

// The identifier of the application that the process belongs to; empty outside.
QString application(qint64 processID);
// Whether the process's program runs in one without this file. Waits for the file's disk.
bool hides(const QByteArray& path, qint64 processID);

}
