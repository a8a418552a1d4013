#pragma once

#include <QScopeGuard>

#include <sys/resource.h>

// No file can be opened meanwhile, though each of them is as it was.
template <typename Work>
auto withoutFreeDescriptors(Work work)
{
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    const rlimit limit{0, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &limit);
    const auto restoration = qScopeGuard([&before] { setrlimit(RLIMIT_NOFILE, &before); });
    return work();
}
