#include "Base/UUID.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WorkspaceStore.h"

#include <QJsonDocument>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <thread>

using namespace Qt::StringLiterals;

namespace {

// 1,000 quicklinks, 1,000 snippets of some 200 characters and 1,000 notes of some 1,000, not all of them ASCII.
struct FilledStores {
    FilledStores()
    {
        const QString sentence = u"The plan for the “museum” – größere rooms, a café, tickets at the door and a "
                                 "budget for this quarter.\n"_s;
        const QStringList tags = {u"project"_s, u"museum"_s};
        const Date now = currentDate();
        ProductivityDocument links;
        WorkspaceDocument notes;
        for (int count = 0; count < 1000; ++count) {
            const QString number = QString::number(count);
            links.quicklinks.append({newUpperCaseUUID(), "Documentation "_L1 + number, QuicklinkTargetKind::url,
                u"https://docs.example.org/%1/search?q={{query}}"_s.arg(number), {"doc"_L1 + number}, tags, {}, false,
                now, now});
            links.snippets.append({newUpperCaseUUID(), "Response "_L1 + number, "reply"_L1 + number,
                sentence.repeated(2), {}, tags, {}, {}, false, 1, now, now});
            notes.notes.append(
                {newUpperCaseUUID(), "Checklist "_L1 + number, sentence.repeated(10), tags, false, now, now});
        }
        ProductivityStore(productivity).replaceDocument(links);
        WorkspaceStore(workspace).replaceDocument(notes);
    }

    const QTemporaryDir folder;
    const ProductivityStorePaths productivity{folder.path()};
    const WorkspaceStorePaths workspace{folder.path()};
};

const FilledStores& filled()
{
    static const FilledStores stores;
    return stores;
}

void openStores(benchmark::State& state)
{
    const FilledStores& stores = filled();
    for (auto _ : state) {
        const ProductivityStore productivity(stores.productivity);
        const WorkspaceStore workspace(stores.workspace);
    }
}

// Makes no records and checks no rules.
void parseWithQt(benchmark::State& state)
{
    const FilledStores& stores = filled();
    for (auto _ : state) {
        for (const QString& path : {stores.productivity.document, stores.workspace.document})
            benchmark::DoNotOptimize(QJsonDocument::fromJson(Files::read(path, WorkspaceStore::maximumDocumentBytes)));
    }
}

// The first search after a start or a change pays for this.
void buildIndexes(benchmark::State& state)
{
    const ProductivityDocument productivity = ProductivityStore(filled().productivity).snapshot();
    const WorkspaceDocument workspace = WorkspaceStore(filled().workspace).snapshot();
    for (auto _ : state) {
        benchmark::DoNotOptimize(ProductivitySearchIndex(productivity));
        benchmark::DoNotOptimize(WorkspaceSearchIndex(workspace));
    }
}

void saveNote(benchmark::State& state)
{
    WorkspaceStore store(filled().workspace);
    const LocalNote note = store.snapshot().notes.first();
    for (auto _ : state)
        store.upsertNote(note);
}

void writeBytes(benchmark::State& state)
{
    const QString path = filled().workspace.document;
    const QByteArray bytes = Files::read(path, WorkspaceStore::maximumDocumentBytes);
    for (auto _ : state)
        Files::write(path, bytes);
}

void takeSnapshots(benchmark::State& state, bool isSaving)
{
    WorkspaceStore store(filled().workspace);
    const std::jthread saver([&](const std::stop_token& stop) {
        while (isSaving && !stop.stop_requested())
            store.setPreferences({});
    });
    for (auto _ : state)
        benchmark::DoNotOptimize(store.snapshot());
}

BENCHMARK(openStores)->Name("Opening 3,000 records/ours");
BENCHMARK(parseWithQt)->Name("Opening 3,000 records/QJsonDocument");
BENCHMARK(buildIndexes)->Name("Opening 3,000 records/indexing them");
BENCHMARK(saveNote)->Name("Saving one of 1,000 notes/ours")->UseRealTime();
BENCHMARK(writeBytes)->Name("Saving one of 1,000 notes/writing the bytes")->UseRealTime();
BENCHMARK_CAPTURE(takeSnapshots, saving, true)->Name("A snapshot during saves/ours")->UseRealTime();
BENCHMARK_CAPTURE(takeSnapshots, resting, false)->Name("A snapshot during saves/without saves")->UseRealTime();

}
