#pragma once

#include "Applications/LaunchAtLoginBackend.h"
#include "System/PreferenceSuite.h"

#include <chrono>

enum class LaunchAtLoginError { serviceUnavailable };

// Has Dravlin started at login: by itself once after it was installed, and from then on as the user wants it. A copy
// that isn't installed, such as one in the build folder, changes nothing.
class LaunchAtLoginService {
public:
    static LaunchAtLoginService& shared();

    LaunchAtLoginService(std::shared_ptr<LaunchAtLoginBackend> backend, const QString& suiteName,
        std::function<bool()> isPackagedApplication);

    bool isPackagedApplication() const { return m_isPackagedApplication(); }
    LaunchAtLoginState status() const;
    // Blocks, and throws where the desktop has none that could be opened.
    void openSystemSettings() const { m_backend->openSystemSettings(); }

    // At each start. Only the first one adds Dravlin, and it doesn't matter whether it could.
    LaunchAtLoginState bootstrapDefaultRegistrationIfNeeded();
    // As the user wants it. Throws LaunchAtLoginError, or what the backend throws.
    LaunchAtLoginState setEnabled(bool isEnabled);
    // For whoever tests an installed copy. Blocks until the desktop has taken note, or for that long.
    LaunchAtLoginState ensureRegistrationForInstalledVerification(
        std::chrono::duration<double> timeout, std::chrono::duration<double> pollInterval);

private:
    bool wasAttempted() const;
    void noteAttempt();

    const std::shared_ptr<LaunchAtLoginBackend> m_backend;
    PreferenceSuite m_defaults;
    const std::function<bool()> m_isPackagedApplication;
};
