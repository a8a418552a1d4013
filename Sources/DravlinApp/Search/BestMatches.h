#pragma once

#include "Ranking/KeepBest.h"
#include "Text/NaturalOrder.h"

// The best first; equal scores in the order of their names, then as given. Always makes room for one.
template <typename Matches>
Matches bestMatches(const Matches& matches, qsizetype limit)
{
    using Match = typename Matches::value_type;
    QList<ScoredRecord<Match>> ordered;
    ordered.reserve(qsizetype(matches.size()));
    for (const Match& match : matches)
        ordered.append({&match, match.baseScore});
    keepBest(ordered, std::max<qsizetype>(limit, 1),
        [](const Match& left, const Match& right) { return NaturalOrder::compare(left.name(), right.name()); });

    Matches best;
    for (const auto& [match, score] : ordered)
        best.push_back(*match);
    return best;
}
