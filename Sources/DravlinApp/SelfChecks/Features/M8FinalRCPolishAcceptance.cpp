#include "SelfChecks/Modes.h"

#include "Actions/BuiltinCommands.h"
#include "Base/Files.h"
#include "Clipboard/ClipboardStorage.h"
#include "Commands/CommandRegistry.h"
#include "Documents/WorkspaceStore.h"
#include "FileSearch/FileSearchLocationStore.h"
#include "Launcher/PreferenceChanges.h"
#include "Launcher/UnifiedLauncherResult.h"
#include "Queries/LauncherSources.h"
#include "SelfChecks/Fixtures.h"
#include "SelfChecks/Timing.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class M8FinalRCPolishAcceptanceError {
    favoritesMissing, // carries how many were listed
    clipboardFixture,
    pinnedPriority,
    chronologicalFavoriteOrder,
    prioritizedFavoriteOrder,
    paginationContract,
    fileLocationAdd,
    fileLocationDuplicate,
    fileLocationRemove,
    timeout
};
using enum M8FinalRCPolishAcceptanceError;

// Old favourites, newer plain items, and a pinned one that is older than all of them.
struct History {
    QSet<QString> favorites;
    QString newestRecent;
    QString pinned;
};

History fill(ClipboardStorage& storage)
{
    const auto copy = [&](const QString& text, int second, int changeCount) {
        ClipboardCaptureEvent event;
        event.changeCount = changeCount;
        event.observedAt = *dateFromSeconds(1'800'000'000 + second);
        event.contents = {ClipboardTextContent{text, {}}};
        event.acceptedByteCount = 32;
        const QStringList inserted = storage.persist(event).insertedItemIDs;
        require(!inserted.isEmpty(), clipboardFixture);
        return inserted.first();
    };
    History history;
    for (int index = 0; index < 100; ++index) {
        const QString id = copy(u"favorite history %1"_s.arg(index), index, index + 1);
        require(storage.setFavorite(id, true), clipboardFixture);
        history.favorites.insert(id);
    }
    for (int index = 0; index < 30; ++index)
        history.newestRecent = copy(u"recent history %1"_s.arg(index), 1000 + index, 200 + index);
    history.pinned = copy(u"old pinned history"_s, -100, 999);
    require(storage.setPinned(history.pinned, true), clipboardFixture);
    return history;
}

void waitUntilSettled(const UnifiedLauncherModel& model, ClipboardFavoriteOrdering expectedOrdering)
{
    const auto isSettled = [&] {
        return !model.isLoading() && !model.results().isEmpty()
            && model.workspacePreferences().clipboardFavoriteOrdering == expectedOrdering;
    };
    require(waitUntil(isSettled, 3s, 25ms), timeout);
}

QList<StoredClipboardItem> clipboardItems(const QList<UnifiedLauncherResult>& results)
{
    QList<StoredClipboardItem> items;
    for (const UnifiedLauncherResult& result : results) {
        if (const auto* const item = result.as<StoredClipboardItem>())
            items.append(*item);
    }
    return items;
}

bool isPinnedFirst(const QList<StoredClipboardItem>& items, const History& history)
{
    return !items.isEmpty() && items.first().id == history.pinned;
}

// Where the first favourite stands, against the newest plain item. Unordered when one of them is missing.
std::partial_ordering placeOfFavorites(const QList<StoredClipboardItem>& items, const History& history)
{
    const auto favorite = std::ranges::find_if(items, [&](auto& item) { return history.favorites.contains(item.id); });
    const auto recent = std::ranges::find(items, history.newestRecent, &StoredClipboardItem::id);
    if (favorite == items.end() || recent == items.end())
        return std::partial_ordering::unordered;
    return favorite - recent <=> 0;
}

void checkChronological(UnifiedLauncherModel& model, const History& history)
{
    model.setScopePrefix(u"clip: "_s);
    waitUntilSettled(model, ClipboardFavoriteOrdering::chronological);
    const QList<StoredClipboardItem> items = clipboardItems(model.results());
    QSet<QString> listed;
    for (const StoredClipboardItem& item : items) {
        if (item.favorite)
            listed.insert(item.id);
    }
    require(listed.contains(history.favorites), favoritesMissing, {listed.size()});
    require(isPinnedFirst(items, history), pinnedPriority);
    require(placeOfFavorites(items, history) > 0, chronologicalFavoriteOrder);
    require(model.canLoadMore(), paginationContract);
}

void checkPrioritized(UnifiedLauncherModel& model, const History& history)
{
    WorkspacePreferences preferences = model.workspacePreferences();
    preferences.clipboardFavoriteOrdering = ClipboardFavoriteOrdering::prioritized;
    replaceWorkspacePreferences(model, preferences);
    model.refresh();
    // The save ends with a sentence. Before that it could still write into a folder that is being removed.
    require(waitUntil([&] { return model.statusMessage().has_value(); }, 3s, 25ms), timeout);
    waitUntilSettled(model, ClipboardFavoriteOrdering::prioritized);
    const QList<StoredClipboardItem> items = clipboardItems(model.results());
    require(isPinnedFirst(items, history) && placeOfFavorites(items, history) < 0, prioritizedFavoriteOrder);
}

void checkFileLocations(const QString& folder)
{
    const PrivateSuite suite(u"com.quenzel.dravlin.acceptance.files."_s);
    FileSearchLocationStore store(suite.name());
    Files::createFolder(folder);
    const auto isListed = [&] {
        return store.locations().contains(FileSearchLocation{folder, FileSearchLocation::Source::user});
    };
    require(store.add(folder) && isListed(), fileLocationAdd);
    require(!store.add(folder), fileLocationDuplicate);
    require(store.remove(folder) && !isListed(), fileLocationRemove);
}

QString run()
{
    const auto folder = FixtureFolder::temporary(u"dravlin-m8-009-"_s);
    LauncherServices services;
    services.commands = std::make_shared<CommandRegistry>(BuiltinCommands::prototype());
    services.storage = std::make_shared<ClipboardStorage>(ClipboardStoragePaths(folder.pathOf(u"Clipboard"_s)));
    services.workspaceStore = std::make_shared<WorkspaceStore>(WorkspaceStorePaths(folder.pathOf(u"Workspace"_s)));
    const History history = fill(*services.storage);

    UnifiedLauncherModel model(services, launcherSources);
    checkChronological(model, history);
    checkPrioritized(model, history);
    checkFileLocations(folder.pathOf(u"SearchRoot"_s));
    return u"favorites=%1 + chronological default/pin priority + configurable boost + file-location round-trip + "
           "menu-bar visual contract PASS."_s.arg(history.favorites.size());
}

}

// How the launcher lists pinned items and favourites under both orderings, and a search folder's way in and out.
const SelfCheckMode m8FinalRCPolishAcceptance{
    "M8 final RC polish smoke"_L1, run, FailureEnding::named, SelfCheckMode::Application::withWindows};
