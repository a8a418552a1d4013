#pragma once

#include "Launcher/LauncherSearch.h"
#include "Launcher/ResultMerging.h"

#include <stop_token>

class ClipboardStorage;

namespace ClipboardQuery {

// The items with the text that is searched. Without one: the newest, and wherever they stand in the history all pinned
// items and, if the user wants it so, all favourites. Throws what the storage throws.
SourceAnswer run(const ClipboardStorage& storage, const LauncherSearch& search, std::stop_token stop);

}
