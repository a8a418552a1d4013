#include "Queries/LauncherSources.h"

#include "Background/CallsInTurn.h"
#include "Desktop/DesktopWords.h"
#include "FileSearch/FileSearchProvider.h"
#include "FileSearch/FileUsageStore.h"

using namespace Qt::StringLiterals;

namespace {

qsizetype fileLimit(const LauncherSearch& search)
{
    const qsizetype wanted =
        search.route.scope == LauncherQueryScope::files ? search.limit : std::max<qsizetype>(search.limit / 2, 32);
    return std::min<qsizetype>(wanted, search.isBrowsing() ? 24 : 240);
}

SourceAnswer answer(
    const LauncherSearch& search, FileSearchProvider& provider, const FileUsageStore& usage, std::stop_token stop)
{
    constexpr int offset = 145;
    const qsizetype limit = fileLimit(search);
    const auto matches = search.isBrowsing() ? usage.recentAndFavoriteMatches(limit, search.now)
                                             : provider.search(search.route.searchText, limit, stop);
    SourceAnswer answer;
    for (const FileSearchMatch& match : matches)
        answer.results.append({match, match.baseScore + offset + usage.scoreBoost(match.item.path, search.now)});
    // Whoever is new must not take "No matches" for the truth.
    if (answer.results.isEmpty() && search.route.scope == LauncherQueryScope::files) {
        if (provider.searchLocations().isEmpty())
            answer.notice = desktopWords(u"There is no search location yet. Add one with ⌘⌥F."_s);
        else if (search.isBrowsing())
            answer.notice = u"Type a name to find a file."_s;
    }
    return answer;
}

}

SourceQuery fileQuery(const LauncherSearch& search, const LauncherServices& services)
{
    if (!search.asksFor(LauncherQueryScope::files))
        return {};
    return [search, provider = services.fileSearchProvider, usage = services.fileUsage](std::stop_token stop) {
        // A scan of the disk may take 850 ms. But a disk can go at any moment, and then it never answers.
        static CallsInTurn& calls = *new CallsInTurn(std::chrono::seconds(1)); // a search may outlast the program's end
        auto found = calls.outcome([=] { return answer(search, *provider, *usage, stop); }, stop);
        if (found)
            return found->get();
        return search.route.scope == LauncherQueryScope::files
            ? SourceAnswer{.notice = u"Your search locations don’t answer at the moment."_s}
            : SourceAnswer();
    };
}
