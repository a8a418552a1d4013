#pragma once

#include "Base/Address.h"
#include "Base/Error.h"

#include <QStringList>

enum class LaunchError { // each carries what was to be started or opened, and mostly has a sentence that says why not
    noApplication,
    failed // also carries the desktop's reason
};

// Starts the user's applications, and doesn't wait for them. Calls block, may come from any thread and throw
// LaunchError. Programs that work for Dravlin are a ChildProgram.
namespace Launch {

// Every start ends here. The application gets a session of its own and none of our files, so that it outlives Dravlin
// and its terminal, and begins in the home folder unless its entry names another.
void desktopEntry(const QString& entryPath, const QStringList& addresses = {});

// One of InstalledApplications, with files if any are given.
void application(const QString& identifier, const QStringList& files = {});

// In the application that the user prefers for this kind of file, or for folders.
void file(const QString& path);
// In the application that the user prefers for its scheme. A "file:" address is opened as its file.
void address(const Address&);
// The application that the user prefers for "text/calendar", say, with nothing to open.
void defaultApplication(const QString& contentType);
// The settings program of the desktop that is running.
void desktopSettings();
// Its list of what it starts at login.
void startupSettings();

}
