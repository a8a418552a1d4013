#include "Rows/Marks.h"

#include "Actions/Attempt.h"
#include "Actions/LauncherContext.h"
#include "Search/UsageStore.h"

using namespace Qt::StringLiterals;

namespace {

void change(LauncherContext& launcher, const QString& failure, const std::function<QString()>& toggle)
{
    const Errand errand = launcher.errand();
    const auto report = [errand](const QString& status) {
        errand.model().refresh(); // which clears the status
        errand.mention(status);
    };
    attempt(errand, failure, toggle, report);
}

}

QList<LauncherBadge> Marks::badges(LauncherMarks marks, const QString& whatIsMarked)
{
    QList<LauncherBadge> badges;
    if (marks.isPinned)
        badges.append({u"pin.fill"_s, u"Pinned"_s + whatIsMarked});
    if (marks.isFavorite)
        badges.append({u"star.fill"_s, u"Favorite"_s + whatIsMarked});
    return badges;
}

QList<LauncherMenuEntry> Marks::entries(LauncherMarks marks)
{
    return {{marks.isPinned ? u"Unpin"_s : u"Pin"_s, LauncherAction::togglePinned}, favoriteEntry(marks)};
}

LauncherMenuEntry Marks::favoriteEntry(LauncherMarks marks)
{
    return {marks.isFavorite ? u"Remove from Favorites"_s : u"Add to Favorites"_s, LauncherAction::toggleFavorite};
}

QString Marks::pinStatus(bool isPinned) { return isPinned ? u"Pinned"_s : u"Unpinned"_s; }

QString Marks::favoriteStatus(bool isFavorite)
{
    return isFavorite ? u"Added to favorites"_s : u"Removed from favorites"_s;
}

LauncherMarks Marks::of(const UsageStore& usage, const QString& key)
{
    const auto [isPinned, isFavorite] = usage.lastSeenMarks(key); // the search that found the row has looked
    return {isPinned, isFavorite};
}

void Marks::togglePinned(LauncherContext& launcher, const std::shared_ptr<UsageStore>& usage, const QString& key)
{
    const auto toggle = [usage, key] { return pinStatus(usage->togglePinned(key)); };
    change(launcher, u"Pin action failed."_s, toggle);
}

void Marks::toggleFavorite(LauncherContext& launcher, const std::shared_ptr<UsageStore>& usage, const QString& key)
{
    const auto toggle = [usage, key] { return favoriteStatus(usage->toggleFavorite(key)); };
    change(launcher, u"Favorite action failed."_s, toggle);
}
