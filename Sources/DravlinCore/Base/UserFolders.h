#pragma once

#include <QDir>
#include <QStandardPaths>

// Where Dravlin keeps what is the user's. Files::createFolder makes these folders when something is to go there.
namespace UserFolders {

// The clipboard history alone has another.
inline const QString dravlin = QStringLiteral("com.quenzel.dravlin");

inline QString applicationSupport(const QString& bundleIdentifier = dravlin)
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + u'/' + bundleIdentifier;
}

inline QString caches(const QString& bundleIdentifier = dravlin)
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + u'/' + bundleIdentifier;
}

// Logs. Qt knows this folder only from its version 6.7 on.
inline QString state()
{
    const QString chosen = qEnvironmentVariable("XDG_STATE_HOME");
    const bool isUsable = QDir::isAbsolutePath(chosen);
    return (isUsable ? chosen : QDir::home().filePath(QStringLiteral(".local/state"))) + u'/' + dravlin;
}

}
