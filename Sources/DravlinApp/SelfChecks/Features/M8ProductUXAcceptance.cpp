#include "SelfChecks/Modes.h"

#include "SelfChecks/Fixtures.h"
#include "Settings/AccessArea.h"
#include "Settings/FirstRunExperienceStore.h"

using namespace Qt::StringLiterals;

namespace {

enum class M8ProductUXAcceptanceError { initialState, persistedCompletion, resetFailed, permissionVocabulary };
using enum M8ProductUXAcceptanceError;

QString run()
{
    const PrivateSuite suite(u"com.quenzel.dravlin.acceptance.product-ux."_s);
    const FirstRunExperienceStore welcome(suite.name(), u"welcome"_s);
    require(welcome.shouldPresent(), initialState);
    welcome.markCompleted();
    require(!welcome.shouldPresent(), persistedCompletion);
    require(!FirstRunExperienceStore(suite.name(), u"welcome"_s).shouldPresent(), persistedCompletion);
    welcome.reset();
    require(welcome.shouldPresent(), resetFailed);

    constexpr auto areas = allCases<AccessArea>();
    for (const AccessArea area : areas)
        require(!accessState(area).isEmpty(), permissionVocabulary);
    return u"first-run persistence PASS + %1 permission states readable without requesting access."_s.arg(areas.size());
}

}

// That the welcome comes once, and that the settings can tell of each access without asking for it.
const SelfCheckMode m8ProductUXAcceptance{"M8 product UX smoke"_L1, run};
