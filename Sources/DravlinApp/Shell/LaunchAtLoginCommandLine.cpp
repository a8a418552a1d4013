#include "Shell/LaunchAtLoginCommandLine.h"

#include "Integrations/LaunchAtLoginService.h"

#include <QTextStream>

using namespace std::chrono_literals;

namespace {

void print(LaunchAtLoginState state) { QTextStream(stdout) << rawValue(state) << '\n'; }

}

int LaunchAtLoginCommandLine::status()
{
    print(LaunchAtLoginService::shared().status());
    return EXIT_SUCCESS;
}

int LaunchAtLoginCommandLine::ensure()
{
    const LaunchAtLoginState state =
        LaunchAtLoginService::shared().ensureRegistrationForInstalledVerification(4s, 150ms);
    print(state);
    const bool isRegistered = state == LaunchAtLoginState::enabled || state == LaunchAtLoginState::requiresApproval;
    return isRegistered ? EXIT_SUCCESS : EXIT_FAILURE;
}
