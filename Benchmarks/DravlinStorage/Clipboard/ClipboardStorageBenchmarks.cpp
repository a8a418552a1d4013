#include "Base/Files.h"
#include "Clipboard/ClipboardStorage.h"
#include "DravlinStorage/Clipboard/GeneratedHistory.h"
#include "SlowCalls.h"

#include <QDir>
#include <QDirIterator>
#include <QTemporaryDir>
#include <QUuid>

#include <SQLiteCpp/SQLiteCpp.h>

#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

// A history of 10,000 items.
ClipboardStorage& filledStorage()
{
    static const QTemporaryDir folder;
    static ClipboardStorage storage = [] {
        const ClipboardStoragePaths paths(folder.path());
        SQLiteClipboardRepository(paths.database).insert(generatedHistory(10'000), {}, {});
        return ClipboardStorage(paths);
    }();
    return storage;
}

ClipboardCaptureEvent copied(const QList<ClipboardCapturedContent>& contents)
{
    ClipboardCaptureEvent event;
    event.observedAt = currentDate();
    event.contents = contents;
    return event;
}

// 4 KiB of ordinary words, different each time.
QString nextText()
{
    static const QString words = [] {
        QString text;
        for (const PendingStoredItem& item : generatedHistory(1'000))
            text += item.normalizedText.value_or(QString()) + u' ';
        return text;
    }();
    static qsizetype start = 0;
    start = (start + 61) % (words.size() - 4096);
    return words.sliced(start, 4096);
}

void saveNewText(benchmark::State& state)
{
    measureSlowCalls(state, [](int) {
        return filledStorage().persist(copied({ClipboardTextContent{nextText(), {}}}));
    });
}
void saveDuplicateText(benchmark::State& state)
{
    const ClipboardTextContent text{nextText(), {}};
    measureSlowCalls(state, [&](int) { return filledStorage().persist(copied({text})); });
}

// One text into one table, as safe from a power cut as ours.
void insertText(benchmark::State& state)
{
    const QTemporaryDir folder;
    SQLite::Database database(
        folder.filePath(u"database"_s).toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
    database.exec("PRAGMA journal_mode = WAL; CREATE TABLE texts (id TEXT PRIMARY KEY, text TEXT)");
    SQLite::Statement insert(database, "INSERT INTO texts VALUES (?, ?)");
    measureSlowCalls(state, [&](int) {
        insert.reset();
        insert.bind(1, QUuid::createUuid().toString().toStdString());
        insert.bind(2, nextText().toStdString());
        return insert.exec();
    });
}

QByteArray nextImage(qsizetype size)
{
    QByteArray image(size, 'x');
    return image.replace(0, 16, QUuid::createUuid().toRfc4122());
}
constexpr qsizetype tenMebibytes = 10 * 1024 * 1024;

void saveImage(benchmark::State& state)
{
    const QTemporaryDir folder;
    ClipboardStorage storage{ClipboardStoragePaths(folder.path())};
    for (auto _ : state)
        storage.persist(copied({ClipboardImageContent{ClipboardImageFormat::png, nextImage(tenMebibytes)}}));
}
void writeImage(benchmark::State& state)
{
    const QTemporaryDir folder;
    for (auto _ : state) {
        QFile file(folder.filePath(QUuid::createUuid().toString()));
        std::ignore = file.open(QFile::WriteOnly | QFile::Unbuffered);
        file.write(nextImage(tenMebibytes));
        fsync(file.handle());
    }
}

void openStorage(benchmark::State& state)
{
    const ClipboardStoragePaths& paths = filledStorage().paths();
    for (auto _ : state)
        ClipboardStorage{paths};
}
void openDatabase(benchmark::State& state)
{
    const std::string path = filledStorage().paths().database.toStdString();
    for (auto _ : state) {
        const SQLite::Database database(path);
        benchmark::DoNotOptimize(database.tableExists("clipboard_items"));
    }
}

// How long the work takes on a history of 1,500 images.
template <typename Work>
void onImages(benchmark::State& state, Work work)
{
    static const QTemporaryDir original;
    static const ClipboardPersistResult filled = [] {
        QList<ClipboardCapturedContent> images(1'500);
        for (ClipboardCapturedContent& image : images)
            image = ClipboardImageContent{ClipboardImageFormat::png, nextImage(20'000)};
        return ClipboardStorage(ClipboardStoragePaths(original.path())).persist(copied(images));
    }();
    for (auto _ : state) {
        const QTemporaryDir copy;
        QDirIterator files(original.path(), QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            const QString path = copy.filePath(QDir(original.path()).relativeFilePath(files.next()));
            Files::createFolder(QFileInfo(path).path());
            QFile::copy(files.filePath(), path);
        }
        ClipboardStorage storage{ClipboardStoragePaths(copy.path())};
        const auto start = std::chrono::steady_clock::now();
        work(storage);
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

void applyRetention(benchmark::State& state)
{
    onImages(state, [&](ClipboardStorage& storage) {
        ClipboardRetentionPolicy policy;
        policy.maxItemCount = 249;
        if (storage.applyRetention(policy, currentDate()).removedAttachmentPaths.size() != 1'251)
            state.SkipWithError("Something else was removed");
    });
}
void removeFiles(benchmark::State& state)
{
    onImages(state, [](ClipboardStorage& storage) {
        QDirIterator files(storage.paths().attachments, QDir::Files, QDirIterator::Subdirectories);
        for (int count = 0; count < 1'251; ++count)
            QFile::remove(files.next());
    });
}

BENCHMARK(saveNewText)->Name("Saving a text, 95th percentile/ours")->UseManualTime();
BENCHMARK(saveDuplicateText)->Name("Saving a text, 95th percentile/ours, a duplicate")->UseManualTime();
BENCHMARK(insertText)->Name("Saving a text, 95th percentile/plain SQLite insert")->UseManualTime();
BENCHMARK(saveImage)->Name("Saving an image/ours");
BENCHMARK(writeImage)->Name("Saving an image/write and fsync");
BENCHMARK(openStorage)->Name("Opening the clipboard history/ours");
BENCHMARK(openDatabase)->Name("Opening the clipboard history/plain SQLite");
BENCHMARK(applyRetention)->Name("Retention/ours")->UseManualTime()->Iterations(1);
BENCHMARK(removeFiles)->Name("Retention/removing the files")->UseManualTime()->Iterations(1);

}
