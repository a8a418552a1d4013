#include "Text/CanonicalText.h"
#include "Text/NaturalOrder.h"

#include <QStringList>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

// What the launcher's ranker sees: titles, file names and keywords of 5 to 60 characters.
const QStringList texts = {u"Files"_s, u"Text Editor"_s, u"Window: Left Half"_s, u"Quarterly report 2025 (final).pdf"_s,
    u"Fill the left half of the current display"_s, u"Invoice 10"_s, u"invoice 2"_s,
    u"Screenshot from 2025-01-31 09-30-00.png"_s, u"Half-term plan: rooms, tickets and the way to the museum"_s,
    u"Größenvergleich"_s, u"déjà vu"_s, u"Settings"_s};
const QString searched = u"half"_s;

template <typename Answer>
void forEachText(benchmark::State& state, Answer answer)
{
    for (auto _ : state) {
        for (const QString& text : texts)
            benchmark::DoNotOptimize(answer(text));
    }
    state.SetItemsProcessed(state.iterations() * texts.size());
}

template <typename Compare>
void forEachPair(benchmark::State& state, Compare compare)
{
    for (auto _ : state) {
        for (const QString& left : texts) {
            for (const QString& right : texts)
                benchmark::DoNotOptimize(compare(left, right));
        }
    }
    state.SetItemsProcessed(state.iterations() * texts.size() * texts.size());
}

void lowerCased(benchmark::State& state)
{
    forEachText(state, [](const QString& text) { return CanonicalText::lowerCased(text); });
}
void toLower(benchmark::State& state)
{
    forEachText(state, [](const QString& text) { return text.toLower(); });
}

const QString turkishCapitals = u"İSTANBUL’DAN İZMİR’E "_s.repeated(5'000);
void lowerCasedTurkish(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(CanonicalText::lowerCased(turkishCapitals));
}
void toLowerTurkish(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(turkishCapitals.toLower());
}

void contains(benchmark::State& state)
{
    forEachText(state, [](const QString& text) { return CanonicalText::contains(text, searched); });
}
void plainContains(benchmark::State& state)
{
    forEachText(state, [](const QString& text) { return text.contains(searched); });
}

void naturalOrder(benchmark::State& state) { forEachPair(state, NaturalOrder::compare); }
void plainOrder(benchmark::State& state)
{
    forEachPair(
        state, [](const QString& left, const QString& right) { return left.compare(right, Qt::CaseInsensitive); });
}

BENCHMARK(lowerCased)->Name("Lower-casing/ours");
BENCHMARK(toLower)->Name("Lower-casing/QString::toLower");
BENCHMARK(lowerCasedTurkish)->Name("Lower-casing Turkish capitals/ours");
BENCHMARK(toLowerTurkish)->Name("Lower-casing Turkish capitals/QString::toLower");
BENCHMARK(contains)->Name("Containment/ours");
BENCHMARK(plainContains)->Name("Containment/QString::contains");
BENCHMARK(naturalOrder)->Name("Natural order/ours");
BENCHMARK(plainOrder)->Name("Natural order/QString::compare");

}
