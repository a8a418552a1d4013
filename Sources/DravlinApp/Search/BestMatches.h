#pragma once

#include "Ranking/KeepBest.h"
#include "Text/NaturalOrder.h"

inline constexpr auto byName = [](const auto& left, const auto& right) {
    return NaturalOrder::compare(left.name(), right.name());
};

// The best first; equal scores in the order that is given, then as they came. Always makes room for one.
template <typename Matches, typename Order = decltype(byName)>
Matches bestMatches(const Matches& matches, qsizetype limit, Order order = byName)
{
    using Match = typename Matches::value_type;
    QList<ScoredRecord<Match>> ordered;
    ordered.reserve(qsizetype(matches.size()));
    for (const Match& match : matches)
        ordered.append({&match, match.baseScore});
    keepBest(ordered, std::max<qsizetype>(limit, 1), order);

    Matches best;
    for (const auto& [match, score] : ordered)
        best.push_back(*match);
    return best;
}
