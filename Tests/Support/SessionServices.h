#pragma once

#include <QDir>
#include <QSaveFile>

#include <gtest/gtest.h>

// Lets the test desktop's session bus start one of the machine's services when its name is first called. It runs with
// the home folder of this test, and so finds what the test has put there.
inline void allowSessionService(const QByteArray& busName)
{
    using namespace Qt::StringLiterals;
    ASSERT_TRUE(qEnvironmentVariableIsSet("DRAVLIN_OWN_DESKTOP"));
    // A file needn't be named after its service.
    for (const QFileInfo& installed : QDir(u"/usr/share/dbus-1/services"_s).entryInfoList(QDir::Files)) {
        QFile file(installed.filePath());
        QByteArray description = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
        if (!description.split('\n').contains("Name=" + busName))
            continue;
        description.replace("\nExec=", "\nExec=/usr/bin/env 'HOME=" + qgetenv("HOME") + "' ");
        QSaveFile allowed(qEnvironmentVariable("XDG_RUNTIME_DIR") + "/services/"_L1 + installed.fileName());
        ASSERT_TRUE(allowed.open(QIODevice::WriteOnly) && allowed.write(description) > 0 && allowed.commit());
        return;
    }
    FAIL() << busName.toStdString() << " isn't installed";
}
