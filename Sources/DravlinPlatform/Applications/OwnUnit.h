#pragma once

#include "Base/Descriptor.h"

#include <QString>

#include <thread>

// Whether Dravlin was started as an application or by ./run, and not by a terminal, whose unit it would share.
bool hasOwnUnit();

// Where Dravlin has a unit of its own, as on GNOME and KDE, systemd counts what we start as a part of it. All of that
// would end together, as soon as the memory is short for one of these programs or somebody ends Dravlin in KDE's System
// Monitor. So each gets a unit of its own, named after its entry: by that name, desktops also tell who asks for a
// permission. LibreOffice and terminals start others at once, which stay where they began; so it begins there.
class OwnUnit {
public:
    explicit OwnUnit(const QString& entryPath);
    ~OwnUnit();

    // For the new process, where hardly anything may be called. Waits until systemd has moved it, but never long.
    void enter() const;

private:
    void moveProcesses(const QByteArray& application) const;

    Descriptor m_outside; // the new process talks here
    Descriptor m_inside; // with the thread that asks systemd
    std::thread m_mover;
};
