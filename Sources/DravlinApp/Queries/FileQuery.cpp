#include "Queries/LauncherSources.h"

#include "Background/CallsInTurn.h"
#include "FileSearch/FileSearchProvider.h"
#include "FileSearch/FileUsageStore.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/MissingFiles.h"
#include "Launcher/SourceAnswer.h"
#include "Ranking/LauncherTextRanker.h"
#include "Text/Characters.h"

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype mostFound = 240, mostRemembered = 24;

qsizetype fileLimit(const LauncherSearch& search)
{
    const qsizetype wanted =
        search.route.scope == LauncherQueryScope::files ? search.limit : std::max<qsizetype>(search.limit / 2, 32);
    return std::min(wanted, search.isBrowsing() ? mostRemembered : mostFound);
}

// Among thousands of names, one often has the letters of two words scattered over it, and would stand above the copy or
// the note that has the words.
bool merelyHasLetters(const DiscoveredFileItem& item, const QString& searchText)
{
    const QString typed = LauncherTextRanker::normalizeForRanking(searchText);
    if (!typed.contains(u' ') || textScore(searchText, item).value_or(0) >= LauncherTextRanker::bestOfScattered)
        return false;
    const QStringList words = LauncherTextRanker::normalizeForRanking(item.name).split(u' ');
    const auto isInAWord = [&](const QString& typedWord) {
        return std::ranges::any_of(words,
            [&](const QString& word) { return LauncherTextRanker::scoreNormalized(typedWord, word).has_value(); });
    };
    return !std::ranges::all_of(typed.split(u' '), isInAWord);
}

SourceAnswer findFiles(
    const LauncherSearch& search, FileSearchProvider& provider, const FileUsageStore& usage, std::stop_token stop)
{
    const qsizetype limit = fileLimit(search);
    SourceAnswer answer;
    const QStringList pathsInUse = usage.pathsInUse(mostFound, search.now);
    const auto boostOf = usage.scoreBoost(search.now);
    // One more than wanted tells whether there are more.
    for (const FileSearchMatch& match : provider.search(search.route.searchText, limit + 1, stop, pathsInUse)) {
        if (search.route.scope == LauncherQueryScope::all && merelyHasLetters(match.item, search.route.searchText))
            continue;
        const int boost = boostOf(match.item.path);
        answer.results.append({match, match.baseScore + boost, usage.isHabit(boost)});
    }
    std::ranges::stable_sort(answer.results, std::greater(), &UnifiedLauncherResult::score);

    const bool hasMore = answer.results.size() > limit;
    answer.results.resize(std::min(answer.results.size(), limit));
    if (hasMore && limit < mostFound)
        answer.hasMore = true; // though few rows of all are files
    else if (hasMore)
        answer.notice = u"These are the best %1 files. Type more to find others."_s.arg(mostFound);
    return answer;
}

SourceAnswer listKnownFiles(const LauncherSearch& search, const FileUsageStore& usage)
{
    SourceAnswer answer{.hasMore = false};
    const auto boostOf = usage.scoreBoost(search.now);
    for (const FileSearchMatch& match : usage.recentAndFavoriteMatches(fileLimit(search), search.now))
        answer.results.append({match, match.baseScore + boostOf(match.item.path)});
    return answer;
}

SourceAnswer answer(
    const LauncherSearch& search, FileSearchProvider& provider, const FileUsageStore& usage, std::stop_token stop)
{
    constexpr int offset = 145;
    SourceAnswer answer =
        search.isBrowsing() ? listKnownFiles(search, usage) : findFiles(search, provider, usage, stop);
    for (UnifiedLauncherResult& result : answer.results)
        result.score += offset;

    if (search.route.scope != LauncherQueryScope::files)
        return answer; // the other sources may have found what was looked for
    // Whoever is new must not take "No matches" for the truth.
    if (provider.searchLocations().isEmpty()) {
        if (answer.results.isEmpty())
            answer.notice = u"There is no search location yet. Add one with Ctrl+Alt+F."_s;
    } else if (const auto missing = whyFilesAreMissing(provider.reach(), u"in Settings"_s)) {
        answer.notice = missing;
    } else if (answer.results.isEmpty()
        && Characters::count(search.route.normalizedSearchText) < FileSearchProvider::fewestCharacters) {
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
