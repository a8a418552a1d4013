#include "SelfChecks/Modes.h"

#include "SelfChecks/Clipboard/ClipboardFixtures.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class ClipboardDeduplicationAcceptanceError {
    duplicateNotMerged,
    mergedItemWrong,
    differentContentMerged,
    persistLatency
};
using enum ClipboardDeduplicationAcceptanceError;

struct Repetition {
    QString name;
    FixtureCopy first;
    FixtureCopy again;
    FixtureCopy different;
};

QList<Repetition> repetitions()
{
    const auto text = FixtureCopy::text;
    const auto link = FixtureCopy::link;
    return {
        {u"line ends"_s, text(u"one\ntwo"_s), text(u"one\r\ntwo"_s), text(u"one two"_s)},
        {u"accents"_s, text(u"caf\u00E9"_s), text(u"cafe\u0301"_s), text(u"cafe"_s)},
        {u"link"_s, link(u"https://example.org/a"_s), link(u"https://EXAMPLE.org:443/a"_s),
            link(u"https://example.org/A"_s)},
        {u"image"_s, FixtureCopy::image(1), FixtureCopy::image(1), FixtureCopy::image(2)},
    };
}

bool isMergedInto(const QString& id, const ClipboardPersistResult& result)
{
    return result.insertedItemIDs.isEmpty() && result.deduplicatedItemIDs == QStringList{id};
}

void check(const Repetition& repetition, const FixtureHistory& history)
{
    const Date first = std::chrono::floor<std::chrono::seconds>(currentDate());
    const Date later = first + 1min;
    const QString id = history.insert(repetition.first, first);
    history.storage->setPinned(id, true);
    require(
        isMergedInto(id, history.persist({repetition.again.content}, later)), duplicateNotMerged, {repetition.name});

    const auto item = history.storage->item(id);
    require(
        item && item->captureCount == 2 && item->createdAt == first && item->lastCapturedAt == later && item->pinned,
        mergedItemWrong, {repetition.name});
    require(!history.insert(repetition.different).isEmpty(), differentContentMerged, {repetition.name});
}

QString run()
{
    const FixtureHistory history(u"deduplication"_s);
    const QList<Repetition> cases = repetitions();
    for (const Repetition& repetition : cases)
        check(repetition, history);

    const auto copy = FixtureCopy::longText(0);
    const QString id = history.insert(copy);
    const auto repeat = [&] {
        require(isMergedInto(id, history.persist({copy.content})), duplicateNotMerged, {u"long text"_s});
    };
    return u"%1 repetitions merged + different contents kept apart PASS; duplicate 4 KiB persist p95 %2 ms."_s
        .arg(cases.size())
        .arg(p95WithinClipboardBudget(samplesOf(200, repeat, 20), persistLatency));
}

}

const SelfCheckMode clipboardDeduplicationAcceptance{"Clipboard de-duplication smoke"_L1, run};
