#include "Rows/RowKinds.h"

#include "Actions/Commands/WindowCommands.h"
#include "Actions/Deletion.h"
#include "Base/Overloaded.h"
#include "Documents/WindowLayoutStore.h"
#include "Rows/Marks.h"

using namespace Qt::StringLiterals;

namespace {

QString displayLabel(const WindowDisplayPreference& preference)
{
    const auto labelOf = [](DisplayRole role) {
        switch (role) {
        case DisplayRole::current:
            return u"Current display"_s;
        case DisplayRole::main:
            return u"Main display"_s;
        case DisplayRole::next:
            return u"Next display"_s;
        case DisplayRole::previous:
            return u"Previous display"_s;
        }
        Q_UNREACHABLE();
    };
    return std::visit(Overloaded{labelOf, [](const NamedDisplay& display) { return display.name; },
                          [](const IdentifiedDisplay& display) { return display.fallbackName; }},
        preference);
}

void toggleFavoriteLayout(UnifiedLauncherModel& model, const SavedWindowLayout& layout)
{
    const auto write = std::bind_front(
        &WindowLayoutStore::setFavorite, model.services().windowLayoutStore, layout.id, !layout.favorite);
    changeRecord(model,
        {write, layout.favorite ? u"Removed window layout from favorites"_s : u"Window layout favorited"_s,
            u"Window layout favorite action failed."_s});
}

void confirmDeleteWindowLayout(LauncherContext& launcher, const SavedWindowLayout& layout)
{
    const auto write =
        std::bind_front(&WindowLayoutStore::deleteLayout, launcher.services().windowLayoutStore, layout.id);
    confirmRecordDeletion(launcher, u"Delete Window Layout?"_s, layout.name,
        RecordChange::of(write, u"Window layout deleted"_s, u"Window layout delete failed."_s));
}

}

LauncherMarks RowKinds::marks(const WindowLayoutMatch& match, const LauncherServices&)
{
    return {.isFavorite = match.layout.favorite};
}

LauncherRow RowKinds::row(const WindowLayoutMatch& match, LauncherMarks marks, Date)
{
    return {
        .symbol = u"rectangle.3.group"_s,
        .title = match.layout.name,
        .badges = Marks::badges(marks, u" window layout"_s),
        .subtitle = subtitleOf({displayLabel(match.layout.displayPreference), match.layout.tags.join(", "_L1)}),
        .kind = u"Window"_s,
        .actionSymbol = u"rectangle.3.group"_s,
        .hint = u"Applies this saved layout to the previous app's active window"_s,
    };
}

LauncherMenu RowKinds::menu(const WindowLayoutMatch&, LauncherMarks marks)
{
    return {
        {LauncherMenuEntry::primary(u"Apply Layout"_s)},
        {Marks::favoriteEntry(marks)},
        {{u"Delete"_s, LauncherAction::remove}},
    };
}

void RowKinds::perform(LauncherAction action, const WindowLayoutMatch& match, LauncherContext& launcher)
{
    switch (action) {
    case LauncherAction::primary:
        return runWindowLayout(launcher, match.layout.spec());
    case LauncherAction::toggleFavorite:
        return toggleFavoriteLayout(launcher.model(), match.layout);
    case LauncherAction::remove:
        return confirmDeleteWindowLayout(launcher, match.layout);
    default:
        return;
    }
}
