#include "Productivity/ProductivitySearchIndex.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

// So many quicklinks, and as many snippets.
ProductivityDocument documentOf(int records)
{
    ProductivityDocument document;
    for (int index = 0; index < records; ++index) {
        const QString number = QString::number(index);
        Quicklink quicklink;
        quicklink.title = u"Project Documentation "_s + number;
        quicklink.aliases = {u"doc"_s + number};
        quicklink.tags = {u"project"_s, u"documentation"_s};
        document.quicklinks.append(quicklink);
        Snippet snippet;
        snippet.name = u"Response Template "_s + number;
        snippet.keyword = u"reply"_s + number;
        snippet.tags = {u"response"_s, u"template"_s};
        document.snippets.append(snippet);
    }
    return document;
}

// One record, an argument, all records, scattered letters, no record.
const QStringList queries = {
    u"doc77"_s, u"reply77 Tabby Cats"_s, u""_s, u"e"_s, u"template"_s, u"documentation"_s, u"pjd7"_s, u"tabby cats"_s};

// Of 80 searches, the time that 95 in 100 keep within: a launcher feels as slow as its slow searches.
void search(benchmark::State& state, int records)
{
    const ProductivityDocument document = documentOf(records);
    const ProductivitySearchIndex index(document);
    for (auto _ : state) {
        std::array<double, 80> times;
        for (std::size_t round = 0; round < times.size(); ++round) {
            const QString& query = queries[qsizetype(round / 2) % queries.size()];
            const auto start = std::chrono::steady_clock::now();
            if (round % 2 == 0)
                benchmark::DoNotOptimize(index.quicklinks(query, 20));
            else
                benchmark::DoNotOptimize(index.snippets(query, std::nullopt, 20));
            times[round] = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        }
        std::sort(times.begin(), times.end());
        state.SetIterationTime(times[times.size() * 95 / 100 - 1]);
    }
}

BENCHMARK_CAPTURE(search, 100, 100)->Name("Productivity search, 100 records")->UseManualTime();
BENCHMARK_CAPTURE(search, 1000, 1000)->Name("Productivity search, 1000 records")->UseManualTime();
BENCHMARK_CAPTURE(search, 5000, 5000)->Name("Productivity search, 5000 records")->UseManualTime();

}
