#include "Commands/BuiltinCommands.h"
#include "Commands/LauncherCommandMatcher.h"
#include "Commands/LauncherTextRanker.h"

#include <benchmark/benchmark.h>

#include <random>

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
        const QStringList words =
            u"window left right half display settings open manage import notes quarterly report invoice final screen "
            u"lock volume search folder extension workflow translate calendar museum tickets größe café update"_s.split(
                u' ');
        std::mt19937 random(1);
        const auto some = [&](int count) {
            QStringList chosen;
            while (chosen.size() < count)
                chosen.append(words[qsizetype(random() % std::size_t(words.size()))]);
            return chosen;
        };
        QList<Texts> all;
        while (all.size() < candidateCount)
            all.append({some(3).join(u' '), {some(2).join(u' '), some(1).first(), some(2).join(u' ')}, some(5)});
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

BENCHMARK_CAPTURE(ranking, word, u"half"_s)->Name("Ranking 10,000 by a word/ours")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(containment, word, u"half"_s)
    ->Name("Ranking 10,000 by a word/QString::contains")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ranking, letter, u"e"_s)->Name("Ranking 10,000 by a letter/ours")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(containment, letter, u"e"_s)
    ->Name("Ranking 10,000 by a letter/QString::contains")
    ->Unit(benchmark::kMillisecond);
BENCHMARK(builtinCommands)->Name("Ranking the built-in commands")->Unit(benchmark::kMicrosecond);

}
