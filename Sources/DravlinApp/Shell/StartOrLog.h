#pragma once

#include "Integrations/LifecycleLog.h"

#include <exception>

// What start() makes, or null after an entry in the log.
template <typename Start>
auto startOrLog(const char* failure, Start start) -> decltype(start())
{
    try {
        return start();
    } catch (const std::exception& error) {
        qCCritical(lifecycle, "%s: %s", failure, error.what());
        return nullptr;
    }
}
