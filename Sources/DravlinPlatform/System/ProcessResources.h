#pragma once

#include <QtGlobal>

// What this process holds right now.
struct ProcessResources {
    qint64 memoryBytes = 0; // its own: no code, no mapped files
    qint64 threadCount = 0;
    qint64 descriptorCount = 0;

    static ProcessResources current(); // throws FileError
};
