#include "Rows/LauncherRows.h"

#include "Rows/RowKinds.h"

LauncherMarks launcherMarks(const UnifiedLauncherResult& result, const LauncherServices& services)
{
    return std::visit([&](const auto& found) { return RowKinds::marks(found, services); }, result.found);
}

LauncherRow launcherRow(const UnifiedLauncherResult& result, LauncherMarks marks, Date now)
{
    return std::visit([&](const auto& found) { return RowKinds::row(found, marks, now); }, result.found);
}

LauncherMenu launcherMenu(const UnifiedLauncherResult& result, LauncherMarks marks)
{
    return std::visit([&](const auto& found) { return RowKinds::menu(found, marks); }, result.found);
}

void performAction(LauncherAction action, const UnifiedLauncherResult& result, LauncherContext& launcher)
{
    if (action == LauncherAction::primary)
        launcher.model().select(result.id());
    std::visit([&](const auto& found) { RowKinds::perform(action, found, launcher); }, result.found);
}
