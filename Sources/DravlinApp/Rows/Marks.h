#pragma once

#include "Rows/LauncherAction.h"
#include "Rows/LauncherRow.h"

#include <memory>

class LauncherContext;
class UsageStore;

// Pins and favourites look and read the same on every kind of row.
namespace Marks {

QList<LauncherBadge> badges(LauncherMarks marks, const QString& whatIsMarked = {});
QList<LauncherMenuEntry> entries(LauncherMarks marks);
LauncherMenuEntry favoriteEntry(LauncherMarks marks); // for the kinds that can't be pinned

// For the status line, by what the row has become.
QString pinStatus(bool isPinned);
QString favoriteStatus(bool isFavorite);

// Of the kinds whose marks are kept with their uses.
LauncherMarks of(const UsageStore& usage, const QString& key);
void togglePinned(LauncherContext& launcher, const std::shared_ptr<UsageStore>& usage, const QString& key);
void toggleFavorite(LauncherContext& launcher, const std::shared_ptr<UsageStore>& usage, const QString& key);

}
