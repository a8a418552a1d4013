#include "Launcher/ResultMerging.h"

#include "Base/Overloaded.h"
#include "Calculator/NumberLikeSum.h"
#include "FileSearch/FileRelevance.h"
#include "Ranking/QueryNormalizer.h"
#include "Text/NaturalOrder.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

using namespace Qt::StringLiterals;

namespace {

// What was typed is first of all a name. So the rows come in this order, and of those alike the one with the higher
// score comes first.
enum class Fit {
    called, // br: the snippet with this keyword. 12-5: the answer. 26-118: an invoice of this name
    likely, // fire: Firefox, if used daily. google: google.png, or the link "Google", which asks for more
    calledWithMore, // google tabby cats: the same link. Google Maps is above it for "google maps berlin"
    found, // br: a copy that begins with "Bring"
    unfit, // address 5: the snippet "Address", which has no place for a 5. 26-118: the sum, if there is such an invoice
};

struct Place {
    Fit fit = Fit::found;
    qsizetype sizeBehindName = 0; // of what was typed there

    auto operator<=>(const Place&) const = default;
};

struct Candidate {
    const UnifiedLauncherResult* result;
    QString id; // made once, as many scores are equal
    Place place = {};
};

struct Names {
    QStringList all;
    std::optional<QString> argument = std::nullopt; // typed behind one of them
    bool needsArgument = false;
};

Names namesOf(const UnifiedLauncherResult& row)
{
    const auto names = Overloaded{
        [](const ApplicationSearchMatch& match) { // "gimp" has another name in menus, and "firefox" a longer one
            return Names{QStringList{match.name(), match.application.bundleIdentifier} + match.name().split(u' ')};
        },
        [](const FileSearchMatch& match) {
            return Names{{match.name(), FileNameParts(match.name()).base}};
        },
        [](const QuicklinkMatch& match) {
            const Quicklink& link = match.quicklink;
            return Names{QStringList(link.title) + link.aliases, match.argument, link.requiresArgument()};
        },
        [](const SnippetMatch& match) {
            const Snippet& snippet = match.snippet;
            const QStringList own = {snippet.name, snippet.keyword.value_or(snippet.name)};
            return Names{own + snippet.aliases, match.argument, snippet.requiresArgument()};
        },
        [](const WindowLayoutMatch& match) { return Names{QStringList(match.layout.name) + match.layout.aliases}; },
        [](const NoteMatch& match) { return Names{{match.note.title}}; },
        [](const WorkspaceSettingMatch& match) { return Names{{match.title}}; },
        [](const CommandRequest& request) {
            return Names{{request.command.title}, request.argument, request.argument.has_value()};
        },
        [](const auto&) { return Names(); },
    };
    return std::visit(names, row.found);
}

QString textOf(const UnifiedLauncherResult& row)
{
    if (const auto* const copy = row.as<StoredClipboardItem>())
        return copy->readableText().value_or(copy->searchableOCRText.value_or(QString()));
    const auto* const match = row.as<NoteMatch>();
    return match ? match->note.body : QString();
}

Fit fitOfNumber(const UnifiedLauncherResult& row, const NumberLikeSum& number)
{
    if (number.isIn(namesOf(row).all.join(u'\n')))
        return Fit::called;
    return number.isIn(textOf(row)) ? Fit::found : Fit::unfit;
}

// What was typed, if it is the number of something in these rows rather than a sum.
std::optional<NumberLikeSum> numberIn(const std::vector<Candidate>& rows)
{
    const auto isAnswer = [](const Candidate& row) { return row.result->as<CalculationResult>() != nullptr; };
    const auto answer = std::ranges::find_if(rows, isAnswer);
    const auto sum = answer == rows.end() ? std::nullopt : NumberLikeSum::of(*answer->result->as<CalculationResult>());
    const auto hasNumber = [&](const Candidate& row) {
        return fitOfNumber(*row.result, *sum) == Fit::called || sum->isNumberIn(textOf(*row.result));
    };
    return sum && std::ranges::any_of(rows, hasNumber) ? sum : std::nullopt;
}

Place placeOf(const UnifiedLauncherResult& row, const QString& typed, const std::optional<NumberLikeSum>& number)
{
    constexpr int linkWithArgument = 1185;
    const bool isPinnedOrUsedDaily = row.score > linkWithArgument;
    if (row.score < 0) // a snippet for other applications
        return {Fit::unfit};
    if (number)
        return {fitOfNumber(row, *number)};
    if (row.as<CalculationResult>())
        return {Fit::called};
    const auto [names, argument, needsArgument] = namesOf(row);
    const auto isTyped = [&](const QString& name) { return QueryNormalizer::normalize(name) == typed; };
    const auto isBegun = [&](const QString& name) { return QueryNormalizer::normalize(name).startsWith(typed); };
    const bool isGiven =
        row.as<QuicklinkMatch>() || row.as<SnippetMatch>() || row.as<WindowLayoutMatch>() || row.as<NoteMatch>();
    const bool isHabit = row.as<ApplicationSearchMatch>() && isPinnedOrUsedDaily;
    if (std::ranges::any_of(names, isTyped))
        return {(isGiven && !needsArgument) || isHabit ? Fit::called : Fit::likely};
    if (argument && needsArgument)
        return {Fit::calledWithMore, argument->size()};
    if (argument && std::ranges::none_of(names, isBegun))
        return {Fit::unfit};
    return {isPinnedOrUsedDaily ? Fit::likely : Fit::found};
}

bool isAbove(const Candidate& left, const Candidate& right)
{
    if (left.place != right.place)
        return left.place < right.place;
    if (left.result->score != right.result->score)
        return left.result->score > right.result->score;
    // The identifiers of records are random. Their source knows which one is newer, or has sorted them by title.
    const bool isCommand = std::holds_alternative<CommandRequest>(left.result->found);
    if (left.result->found.index() == right.result->found.index() && !isCommand)
        return false;
    return NaturalOrder::compare(left.id, right.id) < 0;
}

}

ResultPage mergeResults(const SourceAnswers& answers, qsizetype limit, const QString& typed)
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
    if (!typed.isEmpty()) {
        const auto number = numberIn(ordered);
        const QString normalized = QueryNormalizer::normalize(typed);
        for (Candidate& row : ordered)
            row.place = placeOf(*row.result, normalized, number);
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
