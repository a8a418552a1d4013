#include "DravlinApp/FileSearch/GeneratedTree.h"
#include "FileSearch/FileIndexBuilder.h"
#include "FileSearch/FileUsageStore.h"

#include <QProcess>
#include <QStandardPaths>

#include <benchmark/benchmark.h>

#include <malloc.h>

using namespace Qt::StringLiterals;

namespace {

const FileIndex& builtIndex()
{
    static const FileIndex index = FileIndexBuilder::build({GeneratedTree::shared().root()});
    return index;
}

void build(benchmark::State& state)
{
    const QStringList roots = {GeneratedTree::shared().root()};
    for (auto _ : state)
        benchmark::DoNotOptimize(FileIndexBuilder::build(roots));
}

// As is done for whoever begins to type.
void buildAnew(benchmark::State& state)
{
    const QStringList roots = {GeneratedTree::shared().root()};
    const FileIndex former = FileIndexBuilder::build(roots); // by now the folders have been at rest for a while
    for (auto _ : state)
        benchmark::DoNotOptimize(FileIndexBuilder::build(roots, std::chrono::seconds(5), {}, &former));
}

void memory(benchmark::State& state)
{
    const QStringList roots = {GeneratedTree::shared().root()};
    const auto used = [] {
        const struct mallinfo2 memory = ::mallinfo2();
        return double(memory.uordblks + memory.hblkhd);
    };
    for (auto _ : state) {
        const double before = used();
        const FileIndex index = FileIndexBuilder::build(roots);
        state.counters["MB"] = (used() - before) / 1e6;
    }
}

void search(benchmark::State& state, const char16_t* typed)
{
    const FileIndex& index = builtIndex();
    const QString text = QStringView(typed).toString();
    for (auto _ : state)
        benchmark::DoNotOptimize(index.search(text, 60, {}));
}

// As the list of files begins for somebody who has opened 5,000 of them.
void listOpenedFiles(benchmark::State& state)
{
    const QString suiteName = u"dravlin-benchmarks"_s;
    QMap<QString, double> times;
    for (const FileSearchMatch& match : builtIndex().search(u"re"_s, 5'000))
        times.insert(match.item.path, double(times.size()));
    PreferenceSuite(suiteName).change(
        [&](Json::Object& values) { values[FileUsageStore::rules.timesKey] = Json::write(times); });
    const FileUsageStore store(suiteName);
    for (auto _ : state)
        benchmark::DoNotOptimize(store.recentAndFavoriteMatches(24, currentDate()));
    PreferenceSuite(suiteName).remove();
}

// A program of its own reads the same names, as it does in a terminal.
void filter(benchmark::State& state, const char16_t* typed)
{
    const QString fzf = QStandardPaths::findExecutable(u"fzf"_s);
    if (fzf.isEmpty())
        return state.SkipWithError("not installed");
    for (auto _ : state) {
        QProcess process;
        process.setStandardInputFile(GeneratedTree::shared().listFile());
        process.setStandardOutputFile(QProcess::nullDevice());
        process.start(fzf, {u"--filter"_s, QStringView(typed).toString()});
        process.waitForFinished();
    }
}

BENCHMARK(build)->Name("Indexing files/ours");
BENCHMARK(buildAnew)->Name("Indexing files that are known/ours");
BENCHMARK(memory)->Name("Memory of the file index")->Iterations(1);
BENCHMARK(listOpenedFiles)->Name("Listing opened files");
BENCHMARK_CAPTURE(search, 2, u"re")->Name("Searching files, 2/ours");
BENCHMARK_CAPTURE(filter, 2, u"re")->Name("Searching files, 2/fzf --filter");
BENCHMARK_CAPTURE(search, 5, u"budge")->Name("Searching files, 5/ours");
BENCHMARK_CAPTURE(filter, 5, u"budge")->Name("Searching files, 5/fzf --filter");
BENCHMARK_CAPTURE(search, 12, u"project plan")->Name("Searching files, 12/ours");
BENCHMARK_CAPTURE(filter, 12, u"project plan")->Name("Searching files, 12/fzf --filter");

}
