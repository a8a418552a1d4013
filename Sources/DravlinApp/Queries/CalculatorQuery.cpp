#include "Queries/LauncherSources.h"

#include "Calculator/LocalCalculator.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"

SourceQuery calculatorQuery(const LauncherSearch& search, const LauncherServices&)
{
    const LauncherQueryRoute& route = search.route;
    const bool isAsked = route.scope == LauncherQueryScope::calculator
        || (route.scope == LauncherQueryScope::all && LocalCalculator::looksLikeCalculation(route.searchText));
    if (!isAsked || search.isBrowsing())
        return {};
    return [search](std::stop_token) -> SourceAnswer {
        constexpr int score = 1460; // an answer has no text that could fit better or worse
        try {
            return {{{LocalCalculator::evaluate(search.route.searchText, search.now), score}}};
        } catch (const Error<CalculatorError>&) { // no question after all
            return {};
        }
    };
}
