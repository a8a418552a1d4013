#include "Rows/RowKinds.h"

#include "Actions/Opening.h"
#include "Applications/Launch.h"
#include "Rows/Marks.h"
#include "Search/ApplicationUsageStore.h"

using namespace Qt::StringLiterals;

namespace {

void openApplication(LauncherContext& launcher, const ApplicationSearchMatch& match)
{
    const DiscoveredApplication& application = match.application;
    const auto launch = [application, usage = launcher.services().applicationUsage] {
        Launch::desktopEntry(application.path);
        usage->recordLaunch(application.id, currentDate());
    };
    openElsewhere(
        launcher, {UnifiedLauncherResult{match}.id(), launch, "Could not open "_L1 + application.name + u'.'});
}

}

LauncherMarks RowKinds::marks(const ApplicationSearchMatch& match, const LauncherServices& services)
{
    return Marks::of(*services.applicationUsage, match.application.id);
}

LauncherRow RowKinds::row(const ApplicationSearchMatch& match, LauncherMarks marks, Date)
{
    return {
        .symbol = u"app"_s,
        .title = match.application.name,
        .badges = Marks::badges(marks, u" application"_s),
        .subtitle = match.application.pathHint,
        .kind = u"App"_s,
        .actionSymbol = u"arrow.up.forward.app"_s,
        .hint = u"Opens this application"_s,
    };
}

LauncherMenu RowKinds::menu(const ApplicationSearchMatch&, LauncherMarks marks)
{
    return {{LauncherMenuEntry::primary(u"Open"_s)}, Marks::entries(marks)};
}

void RowKinds::perform(LauncherAction action, const ApplicationSearchMatch& match, LauncherContext& launcher)
{
    const auto& usage = launcher.services().applicationUsage;
    switch (action) {
    case LauncherAction::primary:
        return openApplication(launcher, match);
    case LauncherAction::togglePinned:
        return Marks::togglePinned(launcher, usage, match.application.id);
    case LauncherAction::toggleFavorite:
        return Marks::toggleFavorite(launcher, usage, match.application.id);
    default:
        return;
    }
}
