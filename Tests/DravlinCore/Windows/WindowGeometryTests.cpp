#include "Windows/WindowGeometry.h"

#include "Support/Testing.h"

#include <limits>

namespace {

constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();
constexpr double infinity = std::numeric_limits<double>::infinity();
constexpr WindowRect desk = {0, 25, 1000, 800};

}

TEST(WindowGeometryTests, knowsWhichPlacesFitADisplay)
{
    const std::pair<NormalizedWindowRect, bool> cases[] = {
        {{0, 0, 1, 1}, true},
        {{0.5, 0, 0.5000005, 1}, true},
        {{2.0 / 3, 0, 1.0 / 3, 1}, true},
        {{0.5, 0, 0.50001, 1}, false},
        {{1, 0, 0.5, 1}, false},
        {{0, 0, 0, 1}, false},
        {{0, 0, 1, 1.0000001}, false},
        {{-0.1, 0, 0.5, 1}, false},
        {{0, notANumber, 1, 1}, false},
        {{0, 0, 1, notANumber}, false},
    };
    for (const auto& [place, isValid] : cases)
        EXPECT_EQ(place.isValid(), isValid) << place.x << ' ' << place.y << ' ' << place.width << ' ' << place.height;
}

TEST(WindowGeometryTests, keepsAWindowInsideItsDisplay)
{
    struct Case {
        WindowRect window;
        std::optional<NormalizedWindowRect> place;
    };
    const Case cases[] = {
        {{250, 225, 500, 400}, NormalizedWindowRect{0.25, 0.25, 0.5, 0.5}},
        {{-100, 0, 500, 800}, NormalizedWindowRect{0, 0, 0.5, 1}},
        {{800, 25, 500, 800}, NormalizedWindowRect{0.5, 0, 0.5, 1}},
        {{-500, 25, 2000, 800}, NormalizedWindowRect{0, 0, 1, 1}},
        {{0, 25, 10, 10}, NormalizedWindowRect{0, 0, 0.05, 0.05}},
        {{0, 0, 0, 10}, std::nullopt},
        {{0, 0, infinity, 10}, std::nullopt},
        {{notANumber, 0, 10, 10}, std::nullopt},
        {{infinity, 0, 10, 10}, std::nullopt},
    };
    for (const auto& [window, place] : cases)
        EXPECT_EQ(NormalizedWindowRect::from(window, desk), place) << window.x << ' ' << window.width;
    EXPECT_EQ(NormalizedWindowRect::from({0, 0, 10, 10}, {0, 0, 100, 0}), std::nullopt);
}

TEST(WindowGeometryTests, measuresOverlapAndNearness)
{
    EXPECT_EQ(desk.intersectionArea({1000, 25, 1000, 800}), 0) << "they only touch";
    EXPECT_EQ(desk.intersectionArea({2000, 2000, 10, 10}), 0) << "apart in both directions";
    EXPECT_EQ(desk.intersectionArea({900, 725, 200, 200}), 100 * 100);

    EXPECT_TRUE(desk.approximatelyEquals({1, 24, 1000, 801}, 1));
    EXPECT_FALSE(desk.approximatelyEquals({1, 24, 1000, 802}, 1));
    EXPECT_FALSE(desk.approximatelyEquals({notANumber, 25, 1000, 800}, 1));
}
