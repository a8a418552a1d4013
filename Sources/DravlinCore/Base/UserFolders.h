#pragma once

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

}
