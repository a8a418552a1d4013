#pragma once

#include "Applications/LaunchAtLoginBackend.h"

// The entry in the user's autostart folder, which all desktops read and whose switches they write.
class SystemLaunchAtLoginBackend final : public LaunchAtLoginBackend {
public:
    // With which the entry starts Dravlin. Nobody asked for a window then.
    static constexpr QLatin1StringView atLoginFlag{"--at-login"};

    LaunchAtLoginState status() const override;
    void add() override; // the copy that is running; throws FileError, as does remove()
    void remove() override;
    void openSystemSettings() override; // throws LaunchError
};
