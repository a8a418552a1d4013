#include "SelfChecks/Timing.h"

#include <gtest/gtest.h>

TEST(TimingTests, eachRulePicksItsOwnSample)
{
    using enum P95Rule;
    const std::tuple<P95Rule, int, double> cases[] = {{scaledLastIndex, 80, 75}, {scaledLastIndex, 70, 65},
        {truncatedRank, 80, 76}, {truncatedRank, 200, 190}, {nearestRank, 8, 7}, {nearestRank, 30, 28},
        {nearestRank, 80, 75}, {nearestRank, 100, 94}, {nearestRank, 0, 0}};
    for (const auto& [rule, count, expected] : cases) {
        QList<double> falling;
        for (int sample = 0; sample < count; ++sample)
            falling.prepend(sample);
        EXPECT_EQ(percentile95(falling, rule), expected) << rawValue(rule).toStdString() << " of " << count;
    }
}
