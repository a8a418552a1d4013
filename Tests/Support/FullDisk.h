#pragma once

#include <QScopeGuard>

#include <csignal>
#include <sys/resource.h>

// Files can't grow beyond the size meanwhile, as if the disk were full.
template <typename Work>
auto withFullDisk(rlim_t maximumFileSize, Work work)
{
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit limit{maximumFileSize, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
    const auto restoration = qScopeGuard([&before] { setrlimit(RLIMIT_FSIZE, &before); });
    return work();
}
