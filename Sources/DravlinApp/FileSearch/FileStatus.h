#pragma once

#include "Base/Date.h"

#include <QFile>

#include <sys/stat.h>

inline std::optional<Date> modificationDate(const struct stat& status)
{
    return dateFromSeconds(double(status.st_mtim.tv_sec) + 1e-9 * double(status.st_mtim.tv_nsec));
}

// Of a folder, when a name last came or went. Nothing where there is no such file.
inline std::optional<Date> modificationDate(const QString& path)
{
    struct stat status;
    return ::stat(QFile::encodeName(path).constData(), &status) == 0 ? modificationDate(status) : std::nullopt;
}
