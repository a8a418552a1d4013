#include "SelfChecks/Modes.h"

#include "Integrations/LaunchAtLoginService.h"
#include "SelfChecks/Fixtures.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class M8LaunchAtLoginAcceptanceError { failed }; // carries the stage

void expect(bool holds, const QString& stage) { require(holds, M8LaunchAtLoginAcceptanceError::failed, {stage}); }

struct FakeBackend final : LaunchAtLoginBackend {
    LaunchAtLoginState state = LaunchAtLoginState::notFound;
    int registerCount = 0;
    int unregisterCount = 0;
    int settingsOpenCount = 0;

    LaunchAtLoginState status() const override { return state; }
    void add() override
    {
        ++registerCount;
        state = LaunchAtLoginState::enabled;
    }
    void remove() override
    {
        ++unregisterCount;
        state = LaunchAtLoginState::disabled;
    }
    void openSystemSettings() override { ++settingsOpenCount; }
};

bool wasAttempted(const PrivateSuite& suite)
{
    return PreferenceSuite(suite.name()).value(u"productExperience.launchAtLoginDefaultAttempted.v2"_s)
        == Json::Value{true};
}

QString run()
{
    using enum LaunchAtLoginState;
    const PrivateSuite suite(u"Dravlin.M8LaunchAtLoginAcceptance."_s);
    const auto backend = std::make_shared<FakeBackend>();
    LaunchAtLoginService service(backend, suite.name(), [] { return true; });
    expect(service.status() == notFound, u"fresh install state"_s);

    const LaunchAtLoginState first = service.bootstrapDefaultRegistrationIfNeeded();
    expect(first == enabled && backend->registerCount == 1 && wasAttempted(suite),
        u"default registration from not-found"_s);
    backend->state = notFound; // as when the user has deleted the entry
    service.bootstrapDefaultRegistrationIfNeeded();
    expect(backend->registerCount == 1, u"bootstrap repeated"_s);
    backend->state = enabled;

    expect(service.setEnabled(false) == disabled && backend->unregisterCount == 1, u"disable"_s);
    expect(service.setEnabled(true) == enabled && backend->registerCount == 2, u"re-enable"_s);
    backend->state = requiresApproval;
    expect(service.setEnabled(true) == requiresApproval && backend->registerCount == 2,
        u"approval state must not reregister"_s);
    service.openSystemSettings();
    expect(backend->settingsOpenCount == 1, u"settings route"_s);

    backend->state = notFound;
    expect(service.setEnabled(true) == enabled && backend->registerCount == 3, u"explicit not-found recovery"_s);
    backend->state = notFound;
    const LaunchAtLoginState ensured = service.ensureRegistrationForInstalledVerification(50ms, 20ms);
    expect(ensured == enabled && backend->registerCount == 4, u"installed verification recovery"_s);

    const PrivateSuite unpackagedSuite(u"Dravlin.M8LaunchAtLoginAcceptance.Unpackaged."_s);
    const auto untouched = std::make_shared<FakeBackend>();
    LaunchAtLoginService(untouched, unpackagedSuite.name(), [] {
        return false;
    }).bootstrapDefaultRegistrationIfNeeded();
    expect(untouched->registerCount == 0 && !wasAttempted(unpackagedSuite),
        u"development launch must not self-register"_s);

    return u"not-found recovery + default-on-once + explicit disable/re-enable + approval/system-state sync + "
           "unpackaged safety PASS."_s;
}

}

// When Dravlin has itself started at login, and when it leaves that to the user. The real list stays untouched.
const SelfCheckMode m8LaunchAtLoginAcceptance{"M8 Launch at Login smoke"_L1, run, FailureEnding::fixed};
