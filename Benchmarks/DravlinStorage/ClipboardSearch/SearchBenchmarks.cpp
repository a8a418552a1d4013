#include "DravlinStorage/Clipboard/GeneratedHistory.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <SQLiteCpp/SQLiteCpp.h>

namespace {

class FilledDatabase {
public:
    explicit FilledDatabase(const QList<PendingStoredItem>& items)
    {
        repository.insert(items, {}, {});
        repository.writeNextTermsAsTyped(); // which makes indexes
    }

private:
    const QTemporaryDir m_folder;

public:
    const QString path = m_folder.filePath(QStringLiteral("history.sqlite"));
    SQLiteClipboardRepository repository{path};
};

FilledDatabase& shortHistory()
{
    static FilledDatabase history(generatedHistory(10'000));
    return history;
}

FilledDatabase& longHistory()
{
    static FilledDatabase history(generatedHistory(100'000));
    return history;
}

// As Japanese is written.
QString withoutBlanks(QString text)
{
    text.remove(u' ');
    for (QChar& letter : text) {
        if (letter.isLetter())
            letter = QChar(u'ぁ' + letter.unicode() - u'a');
    }
    return text;
}
FilledDatabase& historyWithoutBlanks()
{
    static FilledDatabase history = [] {
        QList<PendingStoredItem> items = generatedHistory(100'000);
        for (PendingStoredItem& item : items)
            item.normalizedText = withoutBlanks(item.normalizedText.value_or(QString()));
        return FilledDatabase(items);
    }();
    return history;
}

// SQLite's full-text index over the same texts, asked for the same page in the same order.
class FullTextIndex {
public:
    explicit FullTextIndex(const QString& path) : m_database(path.toStdString(), SQLite::OPEN_READWRITE)
    {
        m_database.exec("CREATE VIRTUAL TABLE texts USING fts5(normalized_text, searchable_ocr_text,"
                        " source_display_name, source_bundle_id, content = clipboard_items)");
        m_database.exec("INSERT INTO texts (texts) VALUES ('rebuild')");
        // Sorted before whole rows are read, which are long.
        const std::string order = " ORDER BY pinned DESC, favorite DESC, last_captured_at DESC, id";
        m_search.emplace(m_database,
            "SELECT * FROM clipboard_items WHERE rowid IN (SELECT texts.rowid FROM texts"
            " JOIN clipboard_items ON clipboard_items.rowid = texts.rowid WHERE texts MATCH ?"
                + order + " LIMIT 50)" + order);
    }

    QStringList search(const QString& words)
    {
        m_search->bind(1, (QString(words).replace(u' ', QStringLiteral("* ")) + u'*').toStdString());
        QStringList columns;
        while (m_search->executeStep()) {
            for (int column = 0; column < m_search->getColumnCount(); ++column)
                columns.append(QString::fromUtf8(m_search->getColumn(column).getText()));
        }
        m_search->reset();
        return columns;
    }

private:
    SQLite::Database m_database;
    std::optional<SQLite::Statement> m_search;
};

template <typename Search>
void searchAll(benchmark::State& state, Search search)
{
    const QStringList searches = generatedSearches(int(state.range()));
    for (auto _ : state) {
        for (const QString& words : searches)
            benchmark::DoNotOptimize(search(words));
    }
}

void search(benchmark::State& state)
{
    searchAll(state, [](const QString& words) { return longHistory().repository.search({.text = words}); });
}
void searchShortHistory(benchmark::State& state)
{
    searchAll(state, [](const QString& words) { return shortHistory().repository.search({.text = words}); });
}
void searchWithoutBlanks(benchmark::State& state)
{
    searchAll(state,
        [](const QString& words) { return historyWithoutBlanks().repository.search({.text = withoutBlanks(words)}); });
}
void searchFullTextIndex(benchmark::State& state)
{
    static FullTextIndex index(longHistory().path);
    searchAll(state, [](const QString& words) { return index.search(words); });
}

void listFirstPage(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(longHistory().repository.search({}));
}
void listFirstPageOfShortHistory(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(shortHistory().repository.search({}));
}

BENCHMARK(search)->Name("Clipboard search, 1 word/ours")->Arg(1);
BENCHMARK(searchShortHistory)->Name("Clipboard search, 1 word/ours among a tenth of the items")->Arg(1);
BENCHMARK(searchWithoutBlanks)->Name("Clipboard search, 1 word/ours without blanks")->Arg(1);
BENCHMARK(searchFullTextIndex)->Name("Clipboard search, 1 word/FTS5")->Arg(1);
BENCHMARK(search)->Name("Clipboard search, 2 words/ours")->Arg(2);
BENCHMARK(searchShortHistory)->Name("Clipboard search, 2 words/ours among a tenth of the items")->Arg(2);
BENCHMARK(searchFullTextIndex)->Name("Clipboard search, 2 words/FTS5")->Arg(2);
BENCHMARK(search)->Name("Clipboard search, 4 words/ours")->Arg(4);
BENCHMARK(searchShortHistory)->Name("Clipboard search, 4 words/ours among a tenth of the items")->Arg(4);
BENCHMARK(searchFullTextIndex)->Name("Clipboard search, 4 words/FTS5")->Arg(4);
BENCHMARK(listFirstPage)->Name("Clipboard list/ours");
BENCHMARK(listFirstPageOfShortHistory)->Name("Clipboard list/ours among a tenth of the items");

}
