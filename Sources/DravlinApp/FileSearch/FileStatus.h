#pragma once

#include "Base/Date.h"

#include <sys/stat.h>

inline std::optional<Date> modificationDate(const struct stat& status)
{
    return dateFromSeconds(double(status.st_mtim.tv_sec) + 1e-9 * double(status.st_mtim.tv_nsec));
}
