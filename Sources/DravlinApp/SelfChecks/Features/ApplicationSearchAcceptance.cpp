#include "SelfChecks/Modes.h"

#include "Commands/LauncherQueryRouter.h"
#include "Search/ApplicationCatalog.h"
#include "SelfChecks/Timing.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

enum class ApplicationSearchAcceptanceError {
    tooFewApplications,
    warmSearchBudgetExceeded,
    expectedSearchMatchMissing,
    invalidApplicationURL,
    queryRouterMismatch
};
using enum ApplicationSearchAcceptanceError;

bool isWellKnown(const DiscoveredApplication& application)
{
    return std::ranges::any_of(std::array{"Settings"_L1, "Safari"_L1, "TextEdit"_L1},
        [&](QLatin1StringView word) { return application.name.contains(word, Qt::CaseInsensitive); });
}

QString run()
{
    const ApplicationCatalog catalog;
    const QList<DiscoveredApplication> applications = catalog.allApplications();
    require(applications.size() >= 5, tooFewApplications, {applications.size()});

    const auto wellKnown = std::ranges::find_if(applications, isWellKnown);
    const DiscoveredApplication& reference = wellKnown == applications.end() ? applications.first() : *wellKnown;
    const QFileInfo entry(reference.path);
    require(entry.suffix().toLower() == "desktop"_L1 && entry.exists(), invalidApplicationURL);

    const QString word = reference.name.split(u' ', Qt::SkipEmptyParts).value(0, reference.name);
    const auto search = [&] { return catalog.search(word, 30); };
    const auto isReference = [&](const ApplicationSearchMatch& match) { return match.application.id == reference.id; };
    require(std::ranges::any_of(search(), isReference), expectedSearchMatchMissing);

    const LauncherQueryRoute route = LauncherQueryRouter::route("app: "_L1 + word);
    require(route.scope == LauncherQueryScope::applications && route.searchText == word, queryRouterMismatch);

    const double p95 =
        withinBudget(percentile95(samplesOf(80, search, 1), P95Rule::scaledLastIndex), 25, warmSearchBudgetExceeded);
    return u"%1 applications discovered; warm search p95 %2 ms; reference match %3."_s.arg(
        QString::number(applications.size()), threeDecimals(p95), reference.name);
}

}

// Searches the applications that this machine has.
const SelfCheckMode applicationSearchAcceptance{"M2 app-search smoke"_L1, run};
