#pragma once

#include "Commands/LauncherQueryRouter.h"
#include "Ranking/LauncherTextRanker.h"

namespace LauncherCommandMatcher {

// The scope plays no part: ask the route whether it includes the command's family first.
std::optional<int> score(const LauncherQueryRoute& route, const CommandDescriptor& command,
    LauncherTextRanker::Letters letters = LauncherTextRanker::Letters::inOrder);

}
