#include "Launcher/ResultMerging.h"

#include "Base/Overloaded.h"
#include "Calculator/NumberLikeSum.h"
#include "FileSearch/FileRelevance.h"
#include "Ranking/LauncherTextRanker.h"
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

struct Names {
    QStringList all;
    QStringList shorter = {}; // "calc" for "LibreOffice Calc", "documents" for "Open Documents"
    std::optional<QString> argument = std::nullopt; // typed behind one of them
    bool needsArgument = false;
    bool areGiven = false; // by the user, to call it so
    bool areHabits = false; // of what is pinned, a favourite or used daily: their first letters are enough
};

struct Candidate {
    const UnifiedLauncherResult* result;
    QString id; // made once, as many scores are equal
    int score = result->score;
    Names names = {};
    Place place = {};
};

Names namesOf(const UnifiedLauncherResult& row)
{
    const auto names = Overloaded{
        [&](const ApplicationSearchMatch& match) { // "gimp" has another name in menus
            const QStringList words = match.name().split(u' ');
            return Names{.all = {match.name(), match.application.bundleIdentifier, words.first()},
                .shorter = words,
                .areHabits = row.isHabit};
        },
        [&](const FileSearchMatch& match) {
            return Names{.all = {match.name(), FileNameParts(match.name()).base}, .areHabits = row.isHabit};
        },
        [](const QuicklinkMatch& match) {
            const Quicklink& link = match.quicklink;
            return Names{.all = QStringList(link.title) + link.aliases,
                .argument = match.argument,
                .needsArgument = link.requiresArgument(),
                .areGiven = true,
                .areHabits = link.favorite};
        },
        [](const SnippetMatch& match) {
            const Snippet& snippet = match.snippet;
            return Names{.all = QStringList{snippet.name, snippet.keyword.value_or(snippet.name)} + snippet.aliases,
                .argument = match.argument,
                .needsArgument = snippet.requiresArgument(),
                .areGiven = true,
                .areHabits = snippet.favorite};
        },
        [](const WindowLayoutMatch& match) {
            const SavedWindowLayout& layout = match.layout;
            return Names{
                .all = QStringList(layout.name) + layout.aliases, .areGiven = true, .areHabits = layout.favorite};
        },
        [](const NoteMatch& match) {
            return Names{.all = {match.note.title}, .areGiven = true, .areHabits = match.note.favorite};
        },
        [](const WorkspaceSettingMatch& match) { return Names{.all = {match.title}}; },
        [](const CommandRequest& request) {
            return Names{.all = {request.command.title},
                .shorter = request.command.aliases,
                .argument = request.argument,
                .needsArgument = request.argument.has_value()};
        },
        [](const StoredClipboardItem& copy) { return Names{.all = {}, .areHabits = copy.pinned}; },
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

Fit fitOfNumber(const Candidate& row, const NumberLikeSum& number)
{
    if (number.isIn(row.names.all.join(u'\n')))
        return Fit::called;
    return number.isIn(textOf(*row.result)) ? Fit::found : Fit::unfit;
}

// What was typed, if it is the number of something in these rows rather than a sum.
std::optional<NumberLikeSum> numberIn(const std::vector<Candidate>& rows)
{
    const auto isAnswer = [](const Candidate& row) { return row.result->as<CalculationResult>() != nullptr; };
    const auto answer = std::ranges::find_if(rows, isAnswer);
    const auto sum = answer == rows.end() ? std::nullopt : NumberLikeSum::of(*answer->result->as<CalculationResult>());
    const auto hasNumber = [&](const Candidate& row) {
        return fitOfNumber(row, *sum) == Fit::called || sum->isNumberIn(textOf(*row.result));
    };
    return sum && std::ranges::any_of(rows, hasNumber) ? sum : std::nullopt;
}

// What was typed, to be compared with names.
class Typed {
public:
    explicit Typed(const QString& text) : m_text(QueryNormalizer::normalize(text)) { }

    bool isOneOf(const QStringList& names) const
    {
        return std::ranges::any_of(names, [this](const QString& name) { return normalized(name) == m_text; });
    }
    bool beginsOneOf(const QStringList& names) const
    {
        return std::ranges::any_of(names, [this](const QString& name) { return normalized(name).startsWith(m_text); });
    }
    bool isFirstWordOfOne(const QStringList& names) const
    {
        return std::ranges::any_of(
            names, [this](const QString& name) { return normalized(name).startsWith(m_text + u' '); });
    }
    // "設定" is a word of "システム設定", and "طرفية" of "الطرفية". Their scripts leave out the blanks, or some of them.
    bool isWrittenInto(const QStringList& names) const
    {
        using enum QChar::Script;
        constexpr QChar::Script scripts[] = {Script_Han, Script_Hiragana, Script_Katakana, Script_Thai, Script_Lao,
            Script_Myanmar, Script_Khmer, Script_Arabic, Script_Hebrew};
        return m_text.size() > 1 && std::ranges::count(scripts, m_text.front().script()) > 0
            && std::ranges::any_of(names, [this](const QString& name) { return normalized(name).contains(m_text); });
    }
    // Perhaps within another word, but at the start of none.
    bool isMerelyIn(const QString& text) const
    {
        constexpr qsizetype longEnough = 2'000;
        return LauncherTextRanker::score(m_text, text.left(longEnough)) < LauncherTextRanker::ofWordStart;
    }

private:
    static QString normalized(const QString& name) { return QueryNormalizer::normalize(name); }

    QString m_text;
};

Place placeOf(const Candidate& row, const Typed& typed, const std::optional<NumberLikeSum>& number)
{
    if (row.score < 0) // a snippet for other applications
        return {Fit::unfit};
    if (number)
        return {fitOfNumber(row, *number)};
    if (row.result->as<CalculationResult>())
        return {Fit::called};
    const Names& names = row.names;
    const QStringList known = names.areHabits ? names.all + names.shorter : names.all;
    if (typed.isOneOf(known))
        return {(names.areGiven || names.areHabits) && !names.needsArgument ? Fit::called : Fit::likely};
    if (names.argument && names.needsArgument)
        return {Fit::calledWithMore, names.argument->size()};
    const bool isBegun = typed.beginsOneOf(known);
    if (names.argument && !isBegun)
        return {Fit::unfit};
    const bool isProgram = row.result->as<ApplicationSearchMatch>(); // a pinned one may be found by a keyword
    return {names.areHabits && (isBegun || isProgram) ? Fit::likely : Fit::found};
}

// Whoever types a word that calls a program or a command means no copy that merely has it. If it calls a program, they
// mean no such file either, no other program that has it as a keyword, and for "calc" no note about calcium.
void putOthersBelowWhatIsCalled(std::vector<Candidate>& rows, const Typed& typed)
{
    int ofPrograms = 0, ofAll = 0; // the highest scores of what is called so
    int ofParts = 0; // and of what has it as part of a word
    for (const Candidate& row : rows) {
        if (typed.isWrittenInto(row.names.shorter))
            ofParts = std::max(ofParts, row.score);
        if (!typed.isOneOf(row.names.shorter))
            continue;
        ofAll = std::max(ofAll, row.score);
        if (row.result->as<ApplicationSearchMatch>())
            ofPrograms = std::max(ofPrograms, row.score);
    }
    const auto limitOf = [&](const Candidate& row) {
        if (row.names.areHabits || row.place.fit != Fit::found)
            return 0;
        if (row.result->as<StoredClipboardItem>()) {
            const bool isBelowParts = !ofAll && ofParts && typed.isMerelyIn(textOf(*row.result));
            return isBelowParts ? ofParts : ofAll;
        }
        const auto* const program = row.result->as<ApplicationSearchMatch>();
        const bool merelyHasKeyword = program && program->baseScore <= LauncherTextRanker::ofKeyword;
        const bool beginsOtherwise = row.names.areGiven && !typed.isFirstWordOfOne(row.names.all);
        return merelyHasKeyword || beginsOtherwise || row.result->as<FileSearchMatch>() ? ofPrograms : 0;
    };
    for (Candidate& row : rows) {
        if (const int limit = limitOf(row))
            row.score = std::min(row.score, limit - 1);
    }
}

bool isAbove(const Candidate& left, const Candidate& right)
{
    if (left.place != right.place)
        return left.place < right.place;
    if (left.score != right.score)
        return left.score > right.score;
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
        for (Candidate& row : ordered)
            row.names = namesOf(*row.result);
        const auto number = numberIn(ordered);
        const Typed name(typed);
        for (Candidate& row : ordered)
            row.place = placeOf(row, name, number);
        putOthersBelowWhatIsCalled(ordered, name);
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
