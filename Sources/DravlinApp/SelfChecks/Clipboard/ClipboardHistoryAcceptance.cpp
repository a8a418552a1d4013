#include "SelfChecks/Modes.h"

#include "SelfChecks/Clipboard/ClipboardFixtures.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class ClipboardHistoryAcceptanceError {
    wrongOrder,
    searchMismatch,
    deletionIncomplete,
    clearingMismatch,
    retentionCount,
    retentionKeptWrongItems,
    retentionLatency,
    unhealthyDatabase
};
using enum ClipboardHistoryAcceptanceError;

QStringList found(const ClipboardStorage& storage, const ClipboardSearchQuery& query)
{
    QStringList ids;
    for (const StoredClipboardItem& item : storage.search(query))
        ids.append(item.id);
    return ids;
}

// Leaves the pinned item, which is a day old.
void checkEverydayUse(const FixtureHistory& history, Date now)
{
    ClipboardStorage& storage = *history.storage;
    const QString pinned = history.insert(FixtureCopy::text(u"pinned address"_s), now - 24h);
    const QString favorite = history.insert(FixtureCopy::text(u"favourite greeting"_s), now - 3min);
    const QString plain = history.insert(FixtureCopy::text(u"plain greeting"_s), now - 2min);
    const QString image = history.insert(FixtureCopy::image(0), now - 1min);
    storage.setPinned(pinned, true);
    storage.setFavorite(favorite, true);

    require(found(storage, {}) == QStringList{pinned, favorite, image, plain}, wrongOrder);
    require(
        found(storage, {.sortOrder = ClipboardSortOrder::pinnedRecency}) == QStringList{pinned, image, plain, favorite},
        wrongOrder);
    require(found(storage, {.text = u"greet"_s}) == QStringList{favorite, plain}, searchMismatch);

    storage.deleteItem(image);
    require(!storage.item(image) && history.attachmentFiles().isEmpty(), deletionIncomplete);
    storage.clearHistory(ClipboardDeleteCriteria::unpinned());
    require(found(storage, {}) == QStringList{pinned}, clearingMismatch);
}

void fill(const FixtureHistory& history, const QString& word, int count, Date observedAt)
{
    QList<ClipboardCapturedContent> texts;
    for (int number = 0; number < count; ++number)
        texts.append(FixtureCopy::text(u"%1 history item %2"_s.arg(word).arg(number)).content);
    history.persist(texts, observedAt);
}

QString run()
{
    const FixtureHistory history(u"history"_s);
    ClipboardStorage& storage = *history.storage;
    const Date now = currentDate();
    checkEverydayUse(history, now);

    constexpr int oldCount = 1251;
    constexpr int recentCount = 248;
    fill(history, u"old"_s, oldCount, now - 2h);
    fill(history, u"recent"_s, recentCount, now - 1h);
    const qint64 countBefore = storage.health().itemCount;
    qint64 removedCount = 0;
    const double milliseconds = millisecondsOf(
        [&] { removedCount = storage.applyRetention({.maxItemCount = recentCount}, now).deletedItemCount; });

    const ClipboardStorageHealth health = storage.health();
    require(removedCount == oldCount && health.itemCount == recentCount + 1, retentionCount, {removedCount});
    require(found(storage, {.text = u"old"_s}).isEmpty() && found(storage, {.pinned = true}).size() == 1,
        retentionKeptWrongItems);
    require(health.isHealthy(), unhealthyDatabase);
    return u"order + search + deletion + clearing PASS; retention removed %1 of %2 items in %3 ms."_s.arg(removedCount)
        .arg(countBefore)
        .arg(threeDecimals(withinBudget(milliseconds, 5000, retentionLatency)));
}

}

const SelfCheckMode clipboardHistoryAcceptance{"Clipboard history smoke"_L1, run};
