#include "Actions/BuiltinCommands.h"
#include "Commands/LauncherCommandMatcher.h"
#include "RandomWords.h"
#include "Ranking/LauncherTextRanker.h"

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

constexpr int candidateCount = 10'000;

struct Texts {
    QString title;
    QStringList aliases;
    QStringList keywords;
};

// Three aliases and five keywords each, all normalized.
const QList<Texts>& texts()
{
    static const QList<Texts> made = [] {
        RandomWords words(
            u"window left right half display settings open manage import notes quarterly report invoice final screen "
            u"lock volume search folder extension workflow translate calendar museum tickets größe café update"_s);
        QList<Texts> all;
        while (all.size() < candidateCount)
            all.append({words.text(3), {words.text(2), words.text(1), words.text(2)}, words.some(5)});
        return all;
    }();
    return made;
}

void ranking(benchmark::State& state, const QString& query)
{
    QList<LauncherTextRanker::Candidate> candidates;
    for (const auto& [title, aliases, keywords] : texts())
        candidates.append(LauncherTextRanker::Candidate(title, aliases, keywords));
    for (auto _ : state) {
        for (const auto& candidate : candidates)
            benchmark::DoNotOptimize(candidate.score(query));
    }
}

void containment(benchmark::State& state, const QString& query)
{
    const auto isIn = [&](const QString& text) { return text.contains(query, Qt::CaseInsensitive); };
    for (auto _ : state) {
        for (const auto& [title, aliases, keywords] : texts()) {
            benchmark::DoNotOptimize(isIn(title));
            for (const QString& alias : aliases)
                benchmark::DoNotOptimize(isIn(alias));
            for (const QString& keyword : keywords)
                benchmark::DoNotOptimize(isIn(keyword));
        }
    }
}

void builtinCommands(benchmark::State& state)
{
    const LauncherQueryRoute route = LauncherQueryRouter::route(u"half"_s);
    for (auto _ : state) {
        for (const CommandDescriptor& command : BuiltinCommands::prototype())
            benchmark::DoNotOptimize(LauncherCommandMatcher::score(route, command));
    }
}

BENCHMARK_CAPTURE(ranking, word, u"half"_s)->Name("Ranking 10,000 by a word/ours");
BENCHMARK_CAPTURE(containment, word, u"half"_s)->Name("Ranking 10,000 by a word/QString::contains");
BENCHMARK_CAPTURE(ranking, letter, u"e"_s)->Name("Ranking 10,000 by a letter/ours");
BENCHMARK_CAPTURE(containment, letter, u"e"_s)->Name("Ranking 10,000 by a letter/QString::contains");
BENCHMARK(builtinCommands)->Name("Ranking the built-in commands");

}
