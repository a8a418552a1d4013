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

ResultPage mergeResults(const SourceAnswers& answers, qsizetype limit)
{
    std::vector<const UnifiedLauncherResult*> ordered;
    std::optional<bool> hasMore;
    for (const auto& [source, answer] : answers) {
        for (const UnifiedLauncherResult& result : answer.results)
            ordered.push_back(&result);
        if (answer.hasMore.has_value()) {
            hasMore = answer.hasMore;
            limit = std::max(limit, answer.results.size());
        }
    }
    std::stable_sort(ordered.begin(), ordered.end(), isAbove);

    ResultPage page{{}, hasMore.value_or(std::ssize(ordered) >= limit)};
    ordered.resize(std::min(ordered.size(), std::size_t(std::max<qsizetype>(limit, 1))));
    page.results.reserve(std::ssize(ordered));
    for (const UnifiedLauncherResult* result : ordered)
        page.results.append(*result);
    return page;
}
