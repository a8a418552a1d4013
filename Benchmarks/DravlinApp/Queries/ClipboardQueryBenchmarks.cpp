#include "DravlinStorage/Clipboard/GeneratedHistory.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"
#include "Queries/LauncherSources.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

// Logs and tables, copied whole. They hold nearly all words, so that most searches find them.
QList<PendingStoredItem> longCopies(const QList<PendingStoredItem>& history)
{
    constexpr qsizetype copyCount = 32, megabyte = 1'000'000;
    QString words;
    for (qsizetype index = 0; words.size() < 2 * megabyte; ++index)
        words += history[index % history.size()].normalizedText.value_or(QString()) + u'\n';
    QList<PendingStoredItem> copies = generatedHistory(int(history.size() + 2 * copyCount)).last(2 * copyCount);
    copies.removeIf([](const PendingStoredItem& item) { return !item.normalizedText; });
    copies.resize(copyCount);
    for (qsizetype number = 0; number < copyCount; ++number)
        copies[number].normalizedText = words.sliced(number * megabyte / copyCount, megabyte);
    return copies;
}

LauncherServices filled(const QList<PendingStoredItem>& items)
{
    static const QTemporaryDir folder;
    static int count = 0;
    const ClipboardStoragePaths paths(folder.filePath(QString::number(++count)));
    SQLiteClipboardRepository(paths.database).insert(items, {}, {});
    LauncherServices services;
    services.storage = std::make_shared<ClipboardStorage>(paths);
    return services;
}

const LauncherServices& longHistory()
{
    static const LauncherServices services = filled(generatedHistory(100'000));
    return services;
}
const LauncherServices& shortHistory()
{
    static const LauncherServices services = filled(generatedHistory(10'000));
    return services;
}
const LauncherServices& historyWithLongCopies()
{
    static const QList<PendingStoredItem> history = generatedHistory(10'000);
    static const LauncherServices services = filled(history + longCopies(history));
    return services;
}

// All that a keystroke asks of the history: finding the copies, and ranking them.
void search(benchmark::State& state, int wordCount, const LauncherServices& (*history)())
{
    const LauncherServices& services = history();
    const QStringList typed = wordCount == 0 ? QStringList(QString()) : generatedSearches(wordCount);
    for (auto _ : state) {
        for (const QString& text : typed)
            benchmark::DoNotOptimize(clipboardQuery({LauncherQueryRouter::route(text), 60}, services)({}));
    }
}

BENCHMARK_CAPTURE(search, opening, 0, longHistory)->Name("Copies, nothing typed/ours");
BENCHMARK_CAPTURE(search, openingShort, 0, shortHistory)->Name("Copies, nothing typed/ours among a tenth of the items");
BENCHMARK_CAPTURE(search, oneLong, 1, historyWithLongCopies)->Name("Copies for 1 word, with 32 of 1 MB/ours");
BENCHMARK_CAPTURE(search, one, 1, shortHistory)->Name("Copies for 1 word, with 32 of 1 MB/without these");
BENCHMARK_CAPTURE(search, twoLong, 2, historyWithLongCopies)->Name("Copies for 2 words, with 32 of 1 MB/ours");
BENCHMARK_CAPTURE(search, two, 2, shortHistory)->Name("Copies for 2 words, with 32 of 1 MB/without these");

}
