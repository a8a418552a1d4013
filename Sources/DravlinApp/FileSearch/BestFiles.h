#pragma once

#include "Base/Date.h"
#include "Search/BestMatches.h"

#include <optional>

// The best first, and of equal ones the newest. Those that came within a second, as from an archive, stay in the order
// of their names.
template <typename Matches>
Matches bestFiles(const Matches& matches, qsizetype limit)
{
    return bestMatches(matches, limit, [](const auto& left, const auto& right) -> std::weak_ordering {
        const auto secondOf = [](const auto& match) {
            return std::chrono::floor<std::chrono::seconds>(match.item.modificationDate.value_or(Date()));
        };
        const std::weak_ordering byDate = secondOf(right) <=> secondOf(left);
        return byDate == 0 ? byName(left, right) : byDate;
    });
}
