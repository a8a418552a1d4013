#pragma once

#include "Base/PathBytes.h"

#include <sys/stat.h>

#include <ctime>
#include <optional>

// Stays the same as long as no name comes to a folder, none goes, and no other disk takes its place.
struct FolderVersion {
    dev_t disk;
    ino_t number;
    time_t modified, changed; // somebody may set the first one back
    long modifiedNanoseconds, changedNanoseconds;

    bool operator==(const FolderVersion&) const = default;

    // Nothing where there is no such folder, and where the next change could bear the same time: clocks of disks are
    // coarse, and the outermost folder of a stick may have none.
    static std::optional<FolderVersion> of(const QString& path)
    {
        constexpr time_t coarsest = 2;
        struct stat status;
        if (::stat(bytesOfPath(path).constData(), &status) != 0)
            return std::nullopt;
        const time_t latest = std::max(status.st_mtim.tv_sec, status.st_ctim.tv_sec);
        if (latest <= 0 || latest >= std::time(nullptr) - coarsest)
            return std::nullopt;
        return FolderVersion{status.st_dev, status.st_ino, status.st_mtim.tv_sec, status.st_ctim.tv_sec,
            status.st_mtim.tv_nsec, status.st_ctim.tv_nsec};
    }
};
