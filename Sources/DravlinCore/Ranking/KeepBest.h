#pragma once

#include <QList>

#include <algorithm>
#include <compare>

// A record that matches a query. A search that finds more than this out about it has a struct of its own, with these
// two members.
template <typename Record>
struct ScoredRecord {
    const Record* record;
    int score;
};

// Leaves the best matches, the best first. Where scores are equal, the order of the records decides, and where that
// doesn't, their places in memory: those of one list keep its order. Only what stays gets sorted.
template <typename Match, typename Order>
void keepBest(QList<Match>& matches, qsizetype limit, Order order)
{
    const auto end = matches.begin() + std::min(matches.size(), limit);
    std::partial_sort(matches.begin(), end, matches.end(), [&order](const Match& left, const Match& right) {
        if (left.score != right.score)
            return left.score > right.score;
        const std::weak_ordering byRecord = order(*left.record, *right.record);
        return byRecord == 0 ? left.record < right.record : byRecord < 0;
    });
    matches.erase(end, matches.end());
}
