#include "Workspace/WorkspaceSearchIndex.h"

#include "RandomWords.h"
#include "SlowCalls.h"
#include "Workspace/WorkspaceDocument.h"

using namespace Qt::StringLiterals;

namespace {

// Notes of some 1,000 characters with the quotes and dashes that people's keyboards write.
WorkspaceDocument document(int noteCount)
{
    RandomWords words(u"engineering checklist project – “museum” tickets and the plan for größere rooms recovery "
                      u"drill backup verification invoice Café déjà-vu meeting agenda budget quarter"_s);
    WorkspaceDocument document;
    for (int index = 0; index < noteCount; ++index) {
        const QString number = QString::number(index);
        document.notes.append({number, words.text(3) + u' ' + number, words.text(130), words.some(3), false, {}, {}});
    }
    return document;
}

const QStringList noteQueries = {
    u""_s, u"c"_s, u"check"_s, u"checklist 77"_s, u"museum budget"_s, u"zebra"_s, u"plan drill x"_s};
const QStringList settingQueries = {u""_s, u"t"_s, u"theme"_s, u"dark theme"_s, u"zebra"_s};

// One search in four looks for a setting.
void search(benchmark::State& state, int noteCount)
{
    const WorkspaceSearchIndex index(document(noteCount));
    measureSlowCalls(state, [&](int round) {
        return round % 4 == 3 ? index.settings(settingQueries[round / 4 % settingQueries.size()], 20).size()
                              : index.notes(noteQueries[round % noteQueries.size()], 20).size();
    });
}

BENCHMARK_CAPTURE(search, 1000, 1000)->Name("Searching 1,000 notes and the settings/ours")->UseManualTime();
BENCHMARK_CAPTURE(search, 100, 100)->Name("Searching 1,000 notes and the settings/100 notes")->UseManualTime();
BENCHMARK_CAPTURE(search, 5000, 5000)->Name("Searching 1,000 notes and the settings/5,000 notes")->UseManualTime();

}
