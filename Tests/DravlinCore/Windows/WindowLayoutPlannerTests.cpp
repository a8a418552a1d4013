#include "Windows/WindowLayoutPlanner.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

// Listed in another order than they stand on the desk: left, middle, and above the middle.
const WindowDisplayGeometry middle = {u"b"_s, u"Projector"_s, {1000, 0, 500, 400}, false};
const WindowDisplayGeometry above = {u"c"_s, u"Wall"_s, {1000, -400, 500, 400}, true};
const WindowDisplayGeometry left = {u"a"_s, u"Desk"_s, {0, 0, 1000, 800}, false};
const WindowLayoutPlanner::Displays displays = {middle, above, left};

constexpr WindowRect onLeft = {100, 80, 500, 400};
constexpr WindowRect onMiddle = {1100, 100, 100, 100};
constexpr WindowRect nowhere = {5000, 5000, 100, 100};

}

TEST(WindowLayoutPlannerTests, findsTheDisplayThatAWindowIsOn)
{
    EXPECT_EQ(WindowLayoutPlanner::sourceDisplay({900, 0, 300, 100}, displays), middle) << "most of it is there";
    EXPECT_EQ(WindowLayoutPlanner::sourceDisplay({900, 0, 200, 100}, displays), left) << "half and half";
    EXPECT_EQ(WindowLayoutPlanner::sourceDisplay(nowhere, displays), above) << "the main one";
    EXPECT_EQ(WindowLayoutPlanner::sourceDisplay(nowhere, {middle, left}), middle) << "there is no main one";
    EXPECT_EQ(WindowLayoutPlanner::sourceDisplay(onLeft, {}), std::nullopt);
}

TEST(WindowLayoutPlannerTests, choosesTheDisplayOfALayout)
{
    using enum DisplayRole;
    struct Case {
        WindowDisplayPreference preference;
        WindowRect window;
        WindowDisplayGeometry target;
    };
    const Case cases[] = {
        {current, onLeft, left},
        {main, onLeft, above},
        {next, onLeft, above},
        {next, {1100, -300, 100, 100}, middle},
        {next, onMiddle, left},
        {previous, onLeft, middle},
        {previous, onMiddle, above},
        {NamedDisplay{u"PROJECTOR"_s}, onLeft, middle},
        {NamedDisplay{u"Beamer"_s}, onLeft, left},
        {IdentifiedDisplay{u"b"_s, u"Desk"_s}, onLeft, middle},
        {IdentifiedDisplay{u"gone"_s, u"projector"_s}, onLeft, middle},
        {IdentifiedDisplay{u"gone"_s, u"Beamer"_s}, onLeft, left},
    };
    for (const auto& [preference, window, target] : cases) {
        EXPECT_EQ(WindowLayoutPlanner::targetDisplay(preference, window, displays), target)
            << Json::encode(preference).toStdString() << " at " << window.x;
        EXPECT_EQ(WindowLayoutPlanner::targetDisplay(preference, window, {}), std::nullopt);
    }
}

TEST(WindowLayoutPlannerTests, placesAWindow)
{
    const auto frame = [](WindowLayoutSpec layout, const WindowDisplayPreference& preference) {
        layout.displayPreference = preference;
        return WindowLayoutPlanner::targetFrame(layout, onLeft, displays);
    };
    WindowLayoutSpec center = *BuiltinWindowLayouts::layout(u"window.center"_s);
    EXPECT_EQ(frame(center, DisplayRole::current), (WindowRect{125, 80, 750, 640}));
    EXPECT_EQ(frame(center, NamedDisplay{u"Projector"_s}), (WindowRect{1062.5, 40, 375, 320}));
    center.normalizedRect.width = 0;
    EXPECT_EQ(frame(center, DisplayRole::current), std::nullopt);
}

TEST(WindowLayoutPlannerTests, movesAWindowToTheSamePlaceOfTheNeighbour)
{
    const auto moved = [](const WindowRect& window, const WindowDisplayPreference& direction) {
        return WindowLayoutPlanner::frameOnAdjacentDisplay(window, {left, middle}, direction);
    };
    EXPECT_EQ(moved(onLeft, DisplayRole::next), (WindowRect{1050, 40, 250, 200}));
    EXPECT_EQ(moved({-50, 0, 1000, 800}, DisplayRole::previous), (WindowRect{1000, 0, 500, 400}));
    EXPECT_EQ(moved({0, 0, 0, 0}, DisplayRole::next), std::nullopt);
    EXPECT_EQ(moved(onLeft, DisplayRole::main), std::nullopt);
    EXPECT_EQ(moved(onLeft, NamedDisplay{u"Projector"_s}), std::nullopt);
    EXPECT_EQ(WindowLayoutPlanner::frameOnAdjacentDisplay(onLeft, {}, DisplayRole::next), std::nullopt);
}
