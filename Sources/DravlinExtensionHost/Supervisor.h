#pragma once

#include <QString>

// Reads one request, has it run, and writes one response. The path is that of this program, to start the runner by.
void supervisorMain(const QString& hostPath);
