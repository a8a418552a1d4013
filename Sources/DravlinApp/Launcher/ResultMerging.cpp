#include "Launcher/ResultMerging.h"

#include "Base/Overloaded.h"
#include "FileSearch/FileRelevance.h"
#include "Ranking/LauncherTextRanker.h"
#include "Text/NaturalOrder.h"

#include <QRegularExpression>

#include <algorithm>
#include <unordered_set>
#include <vector>

using namespace Qt::StringLiterals;

namespace {

struct Candidate {
    const UnifiedLauncherResult* result;
    QString id; // made once, as many scores are equal
    qsizetype sizeBesideName = 0;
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

QStringList namesOf(const UnifiedLauncherResult& result)
{
    const auto names = Overloaded{
        [](const ApplicationSearchMatch& match) { return QStringList(match.name()); },
        [](const FileSearchMatch& match) { return QStringList(FileNameParts(match.name()).base); },
        [](const QuicklinkMatch& match) { return QStringList(match.quicklink.title) + match.quicklink.aliases; },
        [](const SnippetMatch& match) { return QStringList(match.snippet.name) + match.snippet.aliases; },
        [](const WindowLayoutMatch& match) { return QStringList(match.layout.name) + match.layout.aliases; },
        [](const NoteMatch& match) { return QStringList(match.note.title); },
        [](const WorkspaceSettingMatch& match) { return QStringList(match.title) + match.aliases; },
        [](const CommandRequest& request) { return QStringList(request.command.title) + request.command.aliases; },
        [](const auto&) { return QStringList(); },
    };
    return std::visit(names, result.found);
}

// What was typed behind the row's name.
std::optional<QString> argumentOf(const UnifiedLauncherResult& result)
{
    const auto argument = [](const auto& found) -> std::optional<QString> {
        if constexpr (requires { found.argument; })
            return found.argument;
        return std::nullopt;
    };
    return std::visit(argument, result.found);
}

bool takesArgument(const UnifiedLauncherResult& result)
{
    const auto* const link = result.as<QuicklinkMatch>();
    const auto* const text = result.as<SnippetMatch>();
    return link ? link->quicklink.requiresArgument() : !text || text->snippet.requiresArgument();
}

// How much of what was typed is no part of the row's name.
qsizetype sizeBesideName(const QString& typed, const UnifiedLauncherResult& result)
{
    constexpr int startOfName = 880;
    constexpr qsizetype noName = std::numeric_limits<qsizetype>::max();
    if (result.score < 0) // a snippet for others
        return noName;
    if (const auto argument = argumentOf(result); argument && takesArgument(result))
        return argument->size();
    const QStringList names = namesOf(result);
    if (names.contains(typed.simplified(), Qt::CaseInsensitive)) // "jira 123" asks Jira, though a note is "JIRA-123"
        return 0;
    return LauncherTextRanker::score(typed, names.value(0), names) >= startOfName ? typed.size() : noName;
}

// What follows a name may be its argument, as in "google tabby cats". But "google chrome" is an application, "google
// maps berlin" asks Google Maps, and a text that is always the same has no place for the "wo" of "address wo".
void preferLongerNames(std::vector<Candidate>& ordered, const QString& typed)
{
    const auto isCalled = [](const Candidate& row) { return argumentOf(*row.result).has_value(); };
    const auto called = std::ranges::find_if(ordered, isCalled);
    for (Candidate& row : std::ranges::subrange(called, ordered.end()))
        row.sizeBesideName = sizeBesideName(typed, *row.result);
    std::ranges::stable_sort(called, ordered.end(), {}, &Candidate::sizeBesideName);
}

QString textOf(const UnifiedLauncherResult& result)
{
    if (const auto* const copy = result.as<StoredClipboardItem>())
        return copy->readableText().value_or(copy->searchableOCRText.value_or(QString()));
    const auto* const match = result.as<NoteMatch>();
    return match ? match->note.body : QString();
}

// "2026-118" and "555-1234" are sums, too. But where there is such an invoice or telephone, it is looked for.
void preferNumbers(std::vector<Candidate>& ordered, const QString& typed)
{
    static const QRegularExpression yearOrTelephone(uR"(^(20(?!00)[0-3]\d[-/]\d+|(\d{3}-)+\d{4})$)"_s);
    if (!typed.contains(yearOrTelephone))
        return;
    const QRegularExpression number(uR"((?<!\d)%1(?!\d))"_s.arg(typed));
    // A month is also in each date of it, such as that of a copied line.
    const auto isInName = [&](const Candidate& row) { return namesOf(*row.result).join(u'\n').contains(number); };
    const auto others = std::ranges::stable_partition(ordered, isInName);
    std::ranges::stable_partition(others, [&](const Candidate& row) {
        const QString text = textOf(*row.result);
        // Who has copied a sum pastes it here for its answer.
        const bool isCopiedSum = row.result->as<StoredClipboardItem>() && text.trimmed() == typed;
        return !isCopiedSum && text.contains(number);
    });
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
    std::stable_sort(ordered.begin(), ordered.end(), isAbove);
    preferLongerNames(ordered, typed);
    preferNumbers(ordered, typed);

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
