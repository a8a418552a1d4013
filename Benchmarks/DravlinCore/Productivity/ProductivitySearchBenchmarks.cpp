#include "Productivity/ProductivitySearchIndex.h"

#include "SlowCalls.h"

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

void search(benchmark::State& state, int records)
{
    const ProductivitySearchIndex index(documentOf(records));
    measureSlowCalls(state, [&](int round) {
        const QString& query = queries[round / 2 % queries.size()];
        return round % 2 == 0 ? index.quicklinks(query, 20).size() : index.snippets(query, std::nullopt, 20).size();
    });
}

BENCHMARK_CAPTURE(search, 1000, 1000)->Name("Searching 1,000 quicklinks and snippets/ours")->UseManualTime();
BENCHMARK_CAPTURE(search, 100, 100)->Name("Searching 1,000 quicklinks and snippets/100 of each")->UseManualTime();
BENCHMARK_CAPTURE(search, 5000, 5000)->Name("Searching 1,000 quicklinks and snippets/5,000 of each")->UseManualTime();

}
