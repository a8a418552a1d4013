#pragma once

#include "Base/Date.h"

#include <QByteArrayView>

#include <sys/stat.h>

#include <algorithm>

// As far as it matters to a search. What compilers make of a source is newer than it, and would stand before it.
inline std::optional<Date> modificationDate(const struct stat& status, QByteArrayView fileName)
{
    static constexpr QByteArrayView compiled[] = {".o", ".lo", ".o.d", ".pyc", ".class"};
    if (!S_ISDIR(status.st_mode)
        && std::ranges::any_of(compiled, [&](QByteArrayView ending) { return fileName.endsWith(ending); }))
        return std::nullopt;
    return dateFromSeconds(double(status.st_mtim.tv_sec) + 1e-9 * double(status.st_mtim.tv_nsec));
}
