#include "SelfChecks/Modes.h"

#include "Desktop/SyntheticKeys.h"
#include "SelfChecks/Features/DocumentFixtures.h"
#include "SelfChecks/Fixtures.h"
#include "SelfChecks/Timing.h"
#include "Windows/WindowLayoutPlanner.h"

#include <QGuiApplication>

using namespace Qt::StringLiterals;

namespace {

enum class AcceptanceError {
    searchLatencyExceeded,
    builtInLayoutResolution,
    adjacentDisplayResolution,
    persistenceRoundTrip,
    searchMismatch
};
using enum AcceptanceError;

constexpr int layoutCount = 96;

void checkPlanning()
{
    const WindowLayoutPlanner::Displays displays = {
        {u"main"_s, u"Main"_s, {0, 0, 1920, 1040}, true}, {u"right"_s, u"Right"_s, {1920, 0, 1440, 900}, false}};
    const WindowRect current{240, 130, 960, 650};
    const auto isPlanned = [&](const WindowLayoutSpec& layout, const WindowRect& expected) {
        constexpr double tolerance = 0.75;
        const auto frame = WindowLayoutPlanner::targetFrame(layout, current, displays);
        return frame && frame->approximatelyEquals(expected, tolerance);
    };

    const auto leftHalf = BuiltinWindowLayouts::layout(u"window.left-half"_s);
    require(leftHalf && isPlanned(*leftHalf, {0, 0, 960, 1040}), builtInLayoutResolution);
    require(WindowLayoutPlanner::frameOnAdjacentDisplay(current, displays, DisplayRole::next).has_value(),
        adjacentDisplayResolution);
    const WindowLayoutSpec identified{u"acceptance.identified"_s, u"Identified Display"_s, {0, 0, 1, 1},
        IdentifiedDisplay{u"right"_s, u"Right"_s}, {}, {}};
    require(isPlanned(identified, {1920, 0, 1440, 900}), adjacentDisplayResolution);
}

void storeLayouts(const WindowLayoutStorePaths& paths)
{
    WindowLayoutStore store(paths);
    for (int count = 0; count < layoutCount; ++count) {
        const QString number = QString::number(count);
        SavedWindowLayout layout =
            fixtureLayout(newUpperCaseUUID(), "Window Layout "_L1 + number, {count % 4 * 0.1, 0.1, 0.5, 0.7});
        if (count % 2 == 0)
            layout.displayPreference = NamedDisplay{u"Main"_s};
        layout.aliases = {"layout-"_L1 + number};
        layout.tags = {u"acceptance"_s, u"window"_s};
        store.upsert(layout);
    }
}

double warmSearchP95(const WindowLayoutSearchIndex& index)
{
    int count = 0;
    const auto search = [&] { index.search("layout-"_L1 + QString::number(count++), 12); };
    return percentile95(samplesOf(80, search), P95Rule::truncatedRank);
}

QString run()
{
    checkPlanning();
    const auto folder = FixtureFolder::temporary(u"Dravlin-M4-Window-Acceptance-"_s);
    const WindowLayoutStorePaths paths(folder.path());
    storeLayouts(paths);
    const WindowLayoutStore reopened(paths);
    require(reopened.snapshot().layouts.size() == layoutCount, persistenceRoundTrip);
    const WindowLayoutSearchIndex index = reopened.searchIndex();
    require(index.search(u"layout-42"_s, 4).value(0).layout.name == u"Window Layout 42"_s, searchMismatch);
    const double p95 = withinBudget(warmSearchP95(index), 5, searchLatencyExceeded);
    return u"displays=%1; 96-layout persistence/search round-trip; warm search p95 %2 ms; Accessibility check was "
           "non-prompting (trusted=%3)."_s.arg(QString::number(QGuiApplication::screens().size()), threeDecimals(p95),
               SyntheticKeys::areAvailable() ? u"true"_s : u"false"_s);
}

}

// Where layouts put a window, and saved layouts from their store to the search. No window moves.
const SelfCheckMode windowManagementAcceptance{
    "M4 window-management smoke"_L1, run, FailureEnding::named, SelfCheckMode::Application::withWindows};
