#pragma once

#include <QString>

// Where a copy of Dravlin lies, and what lies there with it.
struct Installation {
    QString programFile;

    // By the file that really runs: whoever starts us chooses our first argument, folder and environment.
    static Installation running();

    // Whether it lies as "cmake --install" puts it, below whichever prefix. A copy in the build folder doesn't.
    bool isPackaged() const;
    // Where this copy's helper program of that name belongs: in the helper folder of a packaged copy, else beside it.
    QString helperPath(const QString& name) const;
};
