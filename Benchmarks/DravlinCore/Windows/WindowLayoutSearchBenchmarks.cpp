#include "Windows/WindowLayoutSearchIndex.h"

#include "SlowCalls.h"

using namespace Qt::StringLiterals;

namespace {

void search(benchmark::State& state, int layoutCount)
{
    const QStringList names = {u"Talk on the projector"_s, u"Writing"_s, u"Video call"_s, u"Café reading"_s};
    WindowLayoutDocument document;
    for (int index = 0; index < layoutCount; ++index) {
        const QString number = QString::number(index);
        document.layouts.append({number, names[index % names.size()] + u' ' + number, {0, 0, 1, 1},
            DisplayRole::current, {u"big screen"_s}, {u"window"_s, u"layout"_s}, false, {}, {}});
    }
    const WindowLayoutSearchIndex index(document);
    const QStringList queries = {u""_s, u"t"_s, u"talk"_s, u"video 77"_s, u"layout"_s, u"zebra"_s};
    measureSlowCalls(state, [&](int round) { return index.search(queries[round % queries.size()], 20).size(); });
}

BENCHMARK_CAPTURE(search, 128, 128)->Name("Searching 128 layouts/ours")->UseManualTime();
BENCHMARK_CAPTURE(search, 100, 100)->Name("Searching 128 layouts/100 layouts")->UseManualTime();
BENCHMARK_CAPTURE(search, 5000, 5000)->Name("Searching 128 layouts/5,000 layouts")->UseManualTime();

}
