#include "Launcher/ResultSelection.h"

#include <algorithm>

namespace {

std::optional<qsizetype> position(const QList<UnifiedLauncherResult>& results, const std::optional<QString>& id)
{
    const auto found =
        std::find_if(results.begin(), results.end(), [&](const auto& result) { return result.id() == id; });
    return found == results.end() ? std::nullopt : std::optional(found - results.begin());
}

}

void ResultSelection::keepValid(const QList<UnifiedLauncherResult>& results)
{
    if (results.isEmpty()) {
        resultID.reset();
    } else if (!wasUserMoved || !position(results, resultID)) {
        resultID = results.first().id();
        wasUserMoved = false;
    }
}

void ResultSelection::move(const QList<UnifiedLauncherResult>& results, int offset)
{
    wasUserMoved = true;
    if (results.isEmpty()) {
        resultID.reset();
        return;
    }
    const qsizetype target = position(results, resultID).value_or(0) + offset;
    resultID = results[std::clamp<qsizetype>(target, 0, results.size() - 1)].id();
}

const UnifiedLauncherResult* ResultSelection::result(const QList<UnifiedLauncherResult>& results) const
{
    return results.isEmpty() ? nullptr : &results[position(results, resultID).value_or(0)];
}
