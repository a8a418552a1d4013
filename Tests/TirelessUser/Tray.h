#pragma once

#include "Sight.h"

#include <QProcess>

// The corner of the screen where programs show their icons. Dravlin's is the only one.
class Tray {
public:
    Tray();
    ~Tray();

    static SeenControl icon(); // whether it has come or not

private:
    QProcess m_program;
};
