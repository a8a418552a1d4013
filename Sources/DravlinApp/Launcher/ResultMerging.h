#pragma once

#include "Launcher/SourceAnswer.h"

#include <map>

// By the place of their source in the table of sources.
using SourceAnswers = std::map<std::size_t, SourceAnswer>;

struct ResultPage {
    QList<UnifiedLauncherResult> results;
    bool hasMore = false; // as far as one can tell without asking for more
};

// One list of everything, the best first. Always makes room for one result.
ResultPage mergeResults(const SourceAnswers& answers, qsizetype limit, const QString& typed = {});
