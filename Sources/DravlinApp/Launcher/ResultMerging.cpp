#include "Launcher/ResultMerging.h"

#include "Text/NaturalOrder.h"

#include <algorithm>
#include <vector>

namespace {

bool isAbove(const UnifiedLauncherResult* left, const UnifiedLauncherResult* right)
{
    if (left->score != right->score)
        return left->score > right->score;
    // Identifiers of clipboard items are random; their source knows which one is newer.
    if (left->as<StoredClipboardItem>() && right->as<StoredClipboardItem>())
        return false;
    return NaturalOrder::compare(left->id(), right->id()) < 0;
}

}

QList<UnifiedLauncherResult> mergeResults(const SourceAnswers& answers, qsizetype visibleLimit)
{
    std::vector<const UnifiedLauncherResult*> ordered;
    for (const auto& [source, answer] : answers) {
        for (const UnifiedLauncherResult& result : answer.results)
            ordered.push_back(&result);
    }
    std::stable_sort(ordered.begin(), ordered.end(), isAbove);

    ordered.resize(std::min(ordered.size(), std::size_t(std::max<qsizetype>(visibleLimit, 1))));
    QList<UnifiedLauncherResult> merged;
    merged.reserve(std::ssize(ordered));
    for (const UnifiedLauncherResult* result : ordered)
        merged.append(*result);
    return merged;
}
