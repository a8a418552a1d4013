#include "Integrations/LaunchAtLoginService.h"

#include "Applications/SystemLaunchAtLoginBackend.h"
#include "Base/UserFolders.h"
#include "System/Installation.h"

#include <QLoggingCategory>

#include <thread>

using namespace Qt::StringLiterals;
using enum LaunchAtLoginState;

namespace {

Q_LOGGING_CATEGORY(launchAtLogin, "launch-at-login")

const QString attemptKey = u"productExperience.launchAtLoginDefaultAttempted.v2"_s;

bool isMissing(LaunchAtLoginState state) { return state == disabled || state == notFound; }

}

LaunchAtLoginService& LaunchAtLoginService::shared()
{
    static LaunchAtLoginService service(std::make_shared<SystemLaunchAtLoginBackend>(), UserFolders::dravlin,
        [] { return Installation::running().isPackaged(); });
    return service;
}

LaunchAtLoginService::LaunchAtLoginService(std::shared_ptr<LaunchAtLoginBackend> backend, const QString& suiteName,
    std::function<bool()> isPackagedApplication)
    : m_backend(std::move(backend)), m_defaults(suiteName), m_isPackagedApplication(std::move(isPackagedApplication))
{
}

LaunchAtLoginState LaunchAtLoginService::status() const
{
    return isPackagedApplication() ? m_backend->status() : unavailable;
}

bool LaunchAtLoginService::wasAttempted() const { return m_defaults.value(attemptKey) == Json::Value{true}; }

void LaunchAtLoginService::noteAttempt()
{
    if (!wasAttempted())
        m_defaults.change([](Json::Object& values) { values[attemptKey] = {true}; });
}

LaunchAtLoginState LaunchAtLoginService::bootstrapDefaultRegistrationIfNeeded()
{
    const LaunchAtLoginState state = status();
    if (state == unavailable || wasAttempted())
        return state;
    try {
        noteAttempt(); // first: one that can't be noted would be made again and again, against the user's will
        if (isMissing(state))
            m_backend->add();
    } catch (const AnyError& error) {
        qCWarning(launchAtLogin,
            "Default launch-at-login registration did not complete; user control remains available in Settings: %s",
            error.what());
    }
    return status();
}

LaunchAtLoginState LaunchAtLoginService::setEnabled(bool isEnabled)
{
    const LaunchAtLoginState state = status();
    if (state == unavailable)
        throw Error(LaunchAtLoginError::serviceUnavailable);
    if (isEnabled && isMissing(state))
        m_backend->add();
    else if (!isEnabled && !isMissing(state))
        m_backend->remove();
    noteAttempt();
    return status();
}

LaunchAtLoginState LaunchAtLoginService::ensureRegistrationForInstalledVerification(
    std::chrono::duration<double> timeout, std::chrono::duration<double> pollInterval)
{
    if (isMissing(status())) {
        try {
            m_backend->add();
            noteAttempt();
        } catch (const AnyError& error) {
            qCWarning(launchAtLogin, "Installed launch-at-login verification registration failed: %s", error.what());
            return status();
        }
    }
    constexpr std::chrono::duration<double> shortest(0.02), longest(0.5);
    const auto pause = pollInterval > shortest ? std::min(pollInterval, longest) : shortest; // also for not-a-number
    const auto deadline = std::chrono::steady_clock::now() + timeout;
    LaunchAtLoginState state = status();
    for (; isMissing(state) && std::chrono::steady_clock::now() < deadline; state = status())
        std::this_thread::sleep_for(pause);
    return state;
}
