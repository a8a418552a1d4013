#pragma once

#include "Launcher/UnifiedLauncherResult.h"

#include <map>

// Where results come from. Those that nothing else sets apart are listed in this order.
enum class ResultSource { clipboard, applications, files, calculator, utilities, commands };

// What one source found, in its own order, with the scores that it gave.
struct SourceAnswer {
    QList<UnifiedLauncherResult> results = {};
    bool hasMore = false; // than were asked for
};

using SourceAnswers = std::map<ResultSource, SourceAnswer>;

// One list of everything, the best first. Always makes room for one result.
QList<UnifiedLauncherResult> mergeResults(const SourceAnswers& answers, qsizetype visibleLimit);
