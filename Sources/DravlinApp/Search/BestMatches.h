#pragma once

#include "Base/NaturalOrder.h"

#include <QList>

#include <algorithm>
#include <vector>

// The best first; equal scores in the order of their names, then as given. Always makes room for one.
template <typename Matches>
Matches bestMatches(const Matches& matches, qsizetype limit)
{
    using Match = typename Matches::value_type;
    std::vector<const Match*> ordered;
    ordered.reserve(std::size_t(matches.size()));
    for (const Match& match : matches)
        ordered.push_back(&match);

    const auto end = ordered.begin() + std::min<std::ptrdiff_t>(std::ssize(ordered), std::max<qsizetype>(limit, 1));
    std::partial_sort(ordered.begin(), end, ordered.end(), [](const Match* left, const Match* right) {
        if (left->baseScore != right->baseScore)
            return left->baseScore > right->baseScore;
        const auto order = NaturalOrder::compare(left->name(), right->name());
        return order != 0 ? order < 0 : left < right;
    });

    Matches best;
    for (auto match = ordered.begin(); match != end; ++match)
        best.push_back(**match);
    return best;
}
