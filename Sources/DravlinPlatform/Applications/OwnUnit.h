#pragma once

#include <QString>

// Whether Dravlin was started as an application or by ./run, and not by a terminal, whose unit it would share.
bool hasOwnUnit();

// Where Dravlin has a unit of its own, as on GNOME and KDE, systemd counts what we start as a part of it. All of that
// would end together, as soon as the memory is short for one of these programs or somebody ends Dravlin in KDE's System
// Monitor. So each moves to a unit of its own, named after its entry: by that name, desktops also tell who asks for a
// permission. Waits for nobody.
void moveToOwnUnit(const QString& entryPath, qint64 processID);
