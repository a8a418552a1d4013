#include "Launcher/ResultMerging.h"

#include "Text/NaturalOrder.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

namespace {

struct Candidate {
    const UnifiedLauncherResult* result;
    QString id; // made once, as many scores are equal
};

bool isAbove(const Candidate& left, const Candidate& right)
{
    if (left.result->score != right.result->score)
        return left.result->score > right.result->score;
    // The identifiers of records are random. Their source knows which one is newer, or has sorted them by title.
    const bool isCommand = std::holds_alternative<CommandRequest>(left.result->found);
    if (left.result->found.index() == right.result->found.index() && !isCommand)
        return false;
    return NaturalOrder::compare(left.id, right.id) < 0;
}

}

ResultPage mergeResults(const SourceAnswers& answers, qsizetype limit)
{
    std::vector<Candidate> ordered;
    std::optional<bool> hasMore;
    for (const auto& [source, answer] : answers) {
        for (const UnifiedLauncherResult& result : answer.results)
            ordered.push_back({&result, result.id()});
        if (answer.hasMore.has_value()) {
            hasMore = answer.hasMore;
            limit = std::max(limit, answer.results.size());
        }
    }
    std::stable_sort(ordered.begin(), ordered.end(), isAbove);

    ResultPage page{{}, hasMore.value_or(std::ssize(ordered) >= limit)};
    ordered.resize(std::min(ordered.size(), std::size_t(std::max<qsizetype>(limit, 1))));
    page.results.reserve(std::ssize(ordered));
    std::unordered_set<QString> listed; // two rows of one identifier would both be selected, and Down would stay there
    for (const Candidate& candidate : ordered) {
        if (listed.insert(candidate.id).second)
            page.results.append(*candidate.result);
    }
    return page;
}
