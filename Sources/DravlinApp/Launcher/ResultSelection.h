#pragma once

#include <QList>

#include <optional>

struct UnifiedLauncherResult;

// Which row is selected: the top one, until the user picks another. That one then stays selected wherever it moves, for
// as long as it is listed, and then its neighbour: whoever deletes several rows in turn must not come to the top, where
// the pinned and the newest stand.
struct ResultSelection {
    std::optional<QString> resultID;
    bool wasUserMoved = false;

    void keepValid(const QList<UnifiedLauncherResult>& results);
    // The former rows are those that the same query had before.
    void keepValid(const QList<UnifiedLauncherResult>& results, const QList<UnifiedLauncherResult>& formerResults);
    void move(const QList<UnifiedLauncherResult>& results, int offset);
    // With the next page, for whoever was at the end of the list. Favourites there are older, and the page comes above
    // them.
    void goOn(const QList<UnifiedLauncherResult>& results, const QList<UnifiedLauncherResult>& formerResults);
    // The first row where none is selected; null in an empty list.
    const UnifiedLauncherResult* result(const QList<UnifiedLauncherResult>& results) const;
};
