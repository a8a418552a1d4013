#include "SelfChecks/Modes.h"

#include "SelfChecks/Features/DocumentFixtures.h"
#include "SelfChecks/Fixtures.h"
#include "SelfChecks/Timing.h"

using namespace Qt::StringLiterals;

namespace {

enum class WorkspaceAcceptanceError {
    searchLatencyExceeded,
    persistenceMismatch,
    settingMismatch,
    archivePreviewMismatch,
    archiveImportMismatch,
    tamperDetectionMismatch,
    searchMismatch
};
using enum WorkspaceAcceptanceError;

constexpr int noteCount = 500;
constexpr auto recoveryNoteID = "acceptance.note.377"_L1;

WorkspacePreferences preferences()
{
    return {.theme = DravlinThemePreference::dark,
        .accent = DravlinAccentPreference::purple,
        .resultDensity = LauncherResultDensity::compact,
        .showResultTypeBadges = false};
}

void storeFixtures(const FixtureStores& stores)
{
    for (int count = 0; count < noteCount; ++count) {
        const QString number = QString::number(count);
        LocalNote note = fixtureNote("acceptance.note."_L1 + number, "Project Note "_L1 + number,
            "Local workspace note "_L1 + number, {u"project"_s, u"note"_s});
        if (note.id == recoveryNoteID) {
            note.body = u"M6 recovery drill and backup verification"_s;
            note.tags = {u"recovery"_s, u"m6"_s};
            note.favorite = true;
        }
        stores.workspace->upsertNote(note);
    }
    stores.workspace->setPreferences(preferences());
    stores.productivity->upsertQuicklink(fixtureQuicklink(u"acceptance.link"_s, u"Dravlin Docs"_s, u"/docs"_s));
    stores.productivity->upsertSnippet(
        fixtureSnippet(u"acceptance.snippet"_s, u"Acceptance Greeting"_s, u"accept"_s, u"Hello {{arg}}"_s));
    stores.windowLayouts->upsert(fixtureLayout(u"acceptance.window"_s, u"Acceptance Focus"_s, {0.1, 0.1, 0.8, 0.8}));
}

void checkSearches(const WorkspaceSearchIndex& index)
{
    require(index.notes(u"recovery"_s, 10).value(0).note.id == recoveryNoteID, searchMismatch);
    const auto findsFirst = [&index](const QString& query, WorkspaceSettingAction action) {
        const QList<WorkspaceSettingMatch> matches = index.settings(query, 10);
        return !matches.isEmpty() && matches.first().action == action;
    };
    require(findsFirst(u"dark theme"_s, DravlinThemePreference::dark), settingMismatch);
    require(findsFirst(u"purple"_s, DravlinAccentPreference::purple), settingMismatch);
}

double warmSearchP95()
{
    WorkspaceDocument document;
    document.preferences = preferences();
    for (int count = 0; count < 1000; ++count) {
        const QString number = QString::number(count);
        document.notes.append(fixtureNote("perf.note."_L1 + number, "Engineering Checklist "_L1 + number,
            "Checklist body for project "_L1 + number, {u"engineering"_s, u"checklist"_s, u"project"_s}));
    }
    const WorkspaceSearchIndex index(document);
    const auto searchNotes = [&index] { index.notes(u"Checklist 777"_s, 20); };
    searchNotes();
    int round = 0;
    const auto search = [&] {
        if (round++ % 4 == 0)
            index.settings(u"theme"_s, 20);
        else
            searchNotes();
    };
    return percentile95(samplesOf(100, search), P95Rule::nearestRank);
}

void checkImport(const QString& archive, FixtureStores& stores)
{
    const DravlinUserDataImportPreview preview = stores.archives.previewImport(archive);
    require(preview.noteCount == noteCount && preview.quicklinkCount == 1 && preview.snippetCount == 1
            && preview.windowLayoutCount == 1 && preview.theme == DravlinThemePreference::dark,
        archivePreviewMismatch);

    stores.archives.importReplacingCurrentData(archive);
    const ProductivityDocument productivity = stores.productivity->snapshot();
    require(stores.workspace->snapshot().notes.size() == noteCount && productivity.quicklinks.size() == 1
            && productivity.snippets.size() == 1 && stores.windowLayouts->snapshot().layouts.size() == 1,
        archiveImportMismatch);
}

void checkTampering(const QString& archive, const QString& tampered, FixtureStores& stores)
{
    require(writeTamperedCopy(archive, {u"payload"_s, u"workspace"_s, u"notes"_s}, tampered), tamperDetectionMismatch);
    const WorkspaceDocument before = stores.workspace->snapshot();
    const bool wasRefused = isRefused(
        DravlinUserDataArchiveError::invalidChecksum, [&] { stores.archives.importReplacingCurrentData(tampered); });
    require(wasRefused && stores.workspace->snapshot() == before, tamperDetectionMismatch);
}

QString run()
{
    const auto folder = FixtureFolder::temporary(u"Dravlin-M4-Workspace-Acceptance-"_s);
    const FixtureStores source(folder.pathOf(u"source"_s));
    storeFixtures(source);
    const WorkspaceStore reopened(source.workspacePaths);
    const WorkspaceDocument persisted = reopened.snapshot();
    require(persisted.notes.size() == noteCount && persisted.preferences == preferences(), persistenceMismatch);
    checkSearches(reopened.searchIndex());
    const double p95 = withinBudget(warmSearchP95(), 15, searchLatencyExceeded);

    const QString archive = folder.pathOf(u"m4-workspace.dravlin-user-data.json"_s);
    source.archives.exportArchive(archive);
    FixtureStores destination(folder.pathOf(u"destination"_s));
    checkImport(archive, destination);
    checkTampering(archive, folder.pathOf(u"m4-workspace-tampered.dravlin-user-data.json"_s), destination);
    return u"%1 Notes persisted; Notes/Settings search + preferences PASS; unified checksummed user-data archive %2 "
           "bytes round-trip + tamper rejection PASS; warm 1k-note/settings search p95 %3 ms."_s.arg(
               QString::number(persisted.notes.size()), QString::number(QFileInfo(archive).size()), threeDecimals(p95));
}

}

// Notes and preferences from their store to the search, and all three documents through an archive into other stores.
const SelfCheckMode workspaceAcceptance{"M4 workspace smoke"_L1, run};
