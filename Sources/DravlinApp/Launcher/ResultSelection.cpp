#include "Launcher/ResultSelection.h"

#include "Launcher/UnifiedLauncherResult.h"

#include <QSet>

#include <algorithm>

namespace {

std::optional<qsizetype> position(const QList<UnifiedLauncherResult>& results, const std::optional<QString>& id)
{
    const auto found =
        std::find_if(results.begin(), results.end(), [&](const auto& result) { return result.id() == id; });
    return found == results.end() ? std::nullopt : std::optional(found - results.begin());
}

// The next one below that is still listed, or else above.
std::optional<QString> neighbour(const QList<UnifiedLauncherResult>& results,
    const QList<UnifiedLauncherResult>& formerResults, const std::optional<QString>& id)
{
    const auto place = position(formerResults, id);
    if (!place)
        return std::nullopt;
    QSet<QString> listed;
    for (const UnifiedLauncherResult& result : results)
        listed.insert(result.id());
    const auto isListed = [&](const UnifiedLauncherResult& result) { return listed.contains(result.id()); };
    const auto gone = formerResults.begin() + *place;
    if (const auto below = std::find_if(gone, formerResults.end(), isListed); below != formerResults.end())
        return below->id();
    const auto above = std::find_if(std::reverse_iterator(gone), formerResults.rend(), isListed);
    return above == formerResults.rend() ? std::nullopt : std::optional(above->id());
}

}

void ResultSelection::keepValid(const QList<UnifiedLauncherResult>& results) { keepValid(results, {}); }

void ResultSelection::keepValid(
    const QList<UnifiedLauncherResult>& results, const QList<UnifiedLauncherResult>& formerResults)
{
    if (wasUserMoved && !position(results, resultID)) {
        resultID = neighbour(results, formerResults, resultID);
        wasUserMoved = resultID.has_value();
    }
    if (!wasUserMoved)
        resultID = results.isEmpty() ? std::nullopt : std::optional(results.first().id());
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

void ResultSelection::goOn(
    const QList<UnifiedLauncherResult>& results, const QList<UnifiedLauncherResult>& formerResults)
{
    const auto id = &UnifiedLauncherResult::id;
    const auto firstNew = std::ranges::mismatch(results, formerResults, {}, id, id).in1;
    if (position(results, resultID) > firstNew - results.begin())
        resultID = firstNew->id();
}

const UnifiedLauncherResult* ResultSelection::result(const QList<UnifiedLauncherResult>& results) const
{
    return results.isEmpty() ? nullptr : &results[position(results, resultID).value_or(0)];
}
