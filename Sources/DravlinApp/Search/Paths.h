#pragma once

#include <QDir>

// Absolute, without "." and ".."; links stay.
inline QString standardizedPath(const QString& path) { return QDir::cleanPath(QDir(path).absolutePath()); }

// Both as standardizedPath gives them. A folder is within itself.
inline bool isWithin(const QString& folder, const QString& path)
{
    return path.startsWith(folder)
        && (folder.endsWith(u'/') || path.size() == folder.size() || path[folder.size()] == u'/');
}

// The path as people read it: "~/Documents" for a place in the home folder.
inline QString homeRelativePath(const QString& path)
{
    const QString home = QDir::homePath();
    return isWithin(home, path) && home != QDir::rootPath() ? u'~' + path.sliced(home.size()) : path;
}

// The last part of its path; the whole disk is "/".
inline QString folderName(const QString& path)
{
    const QString name = QFileInfo(path).fileName();
    return name.isEmpty() ? path : name;
}
