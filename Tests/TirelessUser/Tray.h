#pragma once

#include "Sight.h"

#include <QProcess>
#include <QTemporaryFile>

// The corner of the screen where programs show their icons. Dravlin's is the only one.
class Tray {
public:
    Tray();
    ~Tray();

    static SeenControl icon(); // whether it has come or not

private:
    QTemporaryFile m_settings;
    QProcess m_program;
};
