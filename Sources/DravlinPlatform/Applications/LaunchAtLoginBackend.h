#pragma once

#include "Base/Enumeration.h"

// Whether the desktop starts Dravlin when the user logs in.
enum class LaunchAtLoginState {
    enabled,
    disabled,
    requiresApproval, // switched off in the desktop's own settings, and to be switched on there
    notFound, // what the desktop would start is gone
    unavailable
};

template <>
inline constexpr auto rawValues<LaunchAtLoginState> = std::to_array<QLatin1StringView>(
    {QLatin1StringView("enabled"), QLatin1StringView("disabled"), QLatin1StringView("requires-approval"),
        QLatin1StringView("not-found"), QLatin1StringView("unavailable")});

// The desktop's list of what it starts at login, as far as it is about Dravlin.
class LaunchAtLoginBackend {
public:
    virtual ~LaunchAtLoginBackend() = default;

    virtual LaunchAtLoginState status() const = 0;
    // These throw where they can't.
    virtual void add() = 0;
    virtual void remove() = 0;
    virtual void openSystemSettings() = 0; // blocks
};
