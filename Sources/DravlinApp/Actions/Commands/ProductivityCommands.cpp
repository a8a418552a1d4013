#include "Actions/Commands/ProductivityCommands.h"

#include "Actions/CommandTables.h"
#include "Actions/Deletion.h"
#include "Documents/ProductivityStore.h"
#include "Editors/ProductivityEditorController.h"
#include "Launcher/RecordChange.h"
#include "Launcher/Unavailable.h"
#include "Launcher/UnifiedLauncherResult.h"
#include "Ranking/LauncherTextRanker.h"
#include "Search/ApplicationRules.h"

using namespace Qt::StringLiterals;

namespace {

RecordChange saving(const LauncherServices& services, const Quicklink& quicklink, const Quicklink& before)
{
    const auto write =
        std::bind_front(&ProductivityStore::upsertQuicklink, services.productivityStore, quicklink, before);
    return RecordChange::of(write, u"Quicklink saved"_s, u"Quicklink could not be saved."_s);
}

void save(const std::shared_ptr<ProductivityStore>& store, Snippet snippet, const Snippet& before)
{
    snippet.allowedBundleIdentifiers =
        applicationIdentifiers(snippet.allowedBundleIdentifiers, before.allowedBundleIdentifiers);
    store->upsertSnippet(snippet, before);
}

RecordChange saving(const LauncherServices& services, const Snippet& snippet, const Snippet& before)
{
    const auto write = std::bind_front(save, services.productivityStore, snippet, before);
    return RecordChange::of(write, u"Snippet saved"_s, u"Snippet could not be saved."_s);
}

QStringList namesOf(const Quicklink& quicklink) { return QStringList(quicklink.title) + quicklink.aliases; }
QStringList namesOf(const Snippet& snippet)
{
    return QStringList{snippet.name, snippet.keyword.value_or(QString())} + snippet.aliases;
}

// A longer one may begin with it, and the rest would read as an argument.
QString shortest(QStringList names)
{
    // Signs alone aren't searched for.
    names.removeIf([](const QString& name) { return LauncherTextRanker::normalizeForRanking(name).isEmpty(); });
    const auto shortest = std::ranges::min_element(names, {}, &QString::size);
    return shortest == names.end() ? QString() : *shortest;
}

// A new record is looked up by name: among all of its kind it could be further down than the list goes, and Return
// would use another one. After an edit the list stays as it was searched.
template <typename Match, typename Record>
void edit(LauncherContext& launcher, auto openForm, const std::optional<Record>& record, const QString& scopePrefix)
{
    if (!launcher.services().productivityStore)
        return launcher.errand().tell(Unavailable::productivity);
    const auto save = [&launcher, isNew = !record, scopePrefix](
                          const Record& typed, const Record& before, const SaveAnswer& answer) {
        RecordChange change = saving(launcher.services(), typed, before);
        if (isNew)
            change.place = {scopePrefix + shortest(namesOf(typed)), UnifiedLauncherResult{Match{typed}}.id()};
        changeRecord(launcher.model(), change, answer);
    };
    openForm(&launcher.window(), record, save);
}

void confirmProductivityDeletion(
    LauncherContext& launcher, const QString& title, const QString& itemName, const RecordChange& deletion)
{
    confirmRecordDeletion(
        launcher, title, itemName, deletion, u" Export a Productivity archive first if you need a portable backup."_s);
}

}

void editQuicklink(LauncherContext& launcher, const std::optional<Quicklink>& quicklink)
{
    edit<QuicklinkMatch>(launcher, ProductivityEditorController::editQuicklink, quicklink, u"link: "_s);
}

void editSnippet(LauncherContext& launcher, const std::optional<Snippet>& snippet)
{
    edit<SnippetMatch>(launcher, ProductivityEditorController::editSnippet, snippet, u"snip: "_s);
}

void saveQuicklink(UnifiedLauncherModel& model, const Quicklink& quicklink, const Quicklink& before)
{
    changeRecord(model, saving(model.services(), quicklink, before));
}

void saveSnippet(UnifiedLauncherModel& model, const Snippet& snippet, const Snippet& before)
{
    changeRecord(model, saving(model.services(), snippet, before));
}

void confirmDeleteQuicklink(LauncherContext& launcher, const Quicklink& quicklink)
{
    const auto write =
        std::bind_front(&ProductivityStore::deleteQuicklink, launcher.services().productivityStore, quicklink.id);
    confirmProductivityDeletion(launcher, u"Delete Quicklink?"_s, quicklink.title,
        RecordChange::deletion(
            {u"quicklink"_s, quicklink.id}, write, u"Quicklink deleted"_s, u"Quicklink could not be deleted."_s));
}

void confirmDeleteSnippet(LauncherContext& launcher, const Snippet& snippet)
{
    const auto write =
        std::bind_front(&ProductivityStore::deleteSnippet, launcher.services().productivityStore, snippet.id);
    confirmProductivityDeletion(launcher, u"Delete Snippet?"_s, snippet.name,
        RecordChange::deletion(
            {u"snippet"_s, snippet.id}, write, u"Snippet deleted"_s, u"Snippet could not be deleted."_s));
}

CommandTable productivityCommands()
{
    return {
        {"productivity.add-quicklink"_L1, [](auto& launcher, auto&) { editQuicklink(launcher, std::nullopt); },
            "Add Quicklink", "Create a URL, file, folder, or parameterized link", "link.badge.plus",
            "quicklink, link, url, shortcut", "new quicklink, add link", {"open", "Create"}},
        {"productivity.add-snippet"_L1, [](auto& launcher, auto&) { editSnippet(launcher, std::nullopt); },
            "Add Snippet", "Create reusable text with optional placeholders", "text.badge.plus",
            "snippet, text, template, expansion", "new snippet, add snippet", {"open", "Create"}},
    };
}
