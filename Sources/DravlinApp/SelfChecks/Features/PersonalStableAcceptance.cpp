#include "SelfChecks/Modes.h"

#include "Archives/PersonalStableArchiveCoordinator.h"
#include "Clipboard/ClipboardStorage.h"
#include "Diagnostics/SupportLogRedactor.h"
#include "SelfChecks/Features/DocumentFixtures.h"
#include "SelfChecks/Fixtures.h"
#include "SelfChecks/Timing.h"

#include <filesystem>

using namespace Qt::StringLiterals;

namespace {

enum class PersonalStableAcceptanceError { validationBudgetExceeded, backupRoundTrip, tamperAccepted, redactionLeak };
using enum PersonalStableAcceptanceError;

QString describe(const Error<PersonalStableAcceptanceError>& error)
{
    switch (error.kind) {
    case validationBudgetExceeded:
        return u"M6 stable archive validation p95 %1 ms exceeded 50 ms budget."_s.arg(
            threeDecimals(std::get<double>(error.details.at(0).value)));
    case backupRoundTrip:
        return u"M6 stable backup/restore round-trip failed."_s;
    case tamperAccepted:
        return u"M6 stable archive tampering was accepted."_s;
    case redactionLeak:
        return u"M6 support-log redaction leaked sensitive fixture data."_s;
    }
    Q_UNREACHABLE();
}

constexpr PersonalStableRestoreResult stored = {.clipboardItemCount = 65,
    .clipboardAttachmentCount = 1,
    .noteCount = 32,
    .quicklinkCount = 12,
    .snippetCount = 12,
    .windowLayoutCount = 8};

Date afterStart(int seconds) { return Date(std::chrono::seconds(1'730'000'000 + seconds)); }

void storeCopies(ClipboardStorage& storage)
{
    for (int count = 0; count < 64; ++count) {
        const ClipboardTextContent text{u"stable backup fixture %1"_s.arg(count), {}};
        storage.persist({count + 1, afterStart(count), std::nullopt, {text}, 32});
    }
    const ClipboardImageContent image{ClipboardImageFormat::png, QByteArray(4096, '\xA5')};
    storage.persist({100, afterStart(100), std::nullopt, {image}, image.data.size()});
}

void storeRecords(const FixtureStores& stores)
{
    for (int count = 0; count < stored.noteCount; ++count) {
        LocalNote note = fixtureNote(u"m6.note.%1"_s.arg(count), u"Recovery Note %1"_s.arg(count),
            u"Personal stable recovery fixture"_s, {u"m6"_s, u"recovery"_s});
        note.favorite = count == 7;
        stores.workspace->upsertNote(note);
    }
    for (int count = 0; count < stored.quicklinkCount; ++count) {
        stores.productivity->upsertQuicklink(
            fixtureQuicklink(u"m6.link.%1"_s.arg(count), u"Stable Link %1"_s.arg(count), u"/stable/%1"_s.arg(count)));
    }
    for (int count = 0; count < stored.snippetCount; ++count) {
        stores.productivity->upsertSnippet(fixtureSnippet(u"m6.snippet.%1"_s.arg(count),
            u"Stable Snippet %1"_s.arg(count), u"stable%1"_s.arg(count), u"M6 stable snippet %1"_s.arg(count)));
    }
    for (int count = 0; count < stored.windowLayoutCount; ++count) {
        stores.windowLayouts->upsert(fixtureLayout(
            u"m6.window.%1"_s.arg(count), u"Stable Layout %1"_s.arg(count), {count % 4 * 0.05, 0.05, 0.7, 0.8}));
    }
}

void checkTampering(const QString& archive, const QString& tampered)
{
    std::filesystem::copy(archive.toStdString(), tampered.toStdString(), std::filesystem::copy_options::recursive);
    const QString userData = tampered + "/UserData/dravlin-user-data.json"_L1;
    QByteArray bytes = Files::read(userData, DravlinUserDataArchiveCodec::maximumArchiveBytes);
    require(!bytes.isEmpty(), backupRoundTrip);
    bytes[0] ^= 1;
    Files::write(userData, bytes);
    const bool wasRefused = isRefused(PersonalStableArchiveError::checksumMismatch,
        [&] { PersonalStableArchiveCoordinator::validateArchive(tampered); });
    require(wasRefused, tamperAccepted);
}

void checkRedaction()
{
    const QStringList secrets = {
        u"zqxjvkwpmfhtlrdnbgsyceuoia"_s, u"hushy-cipher"_s, u"someone@example.org"_s, u"/Users/someone"_s};
    const QString redacted = SupportLogRedactor::redact(
        u"Bearer %1 token=%2 %3 %4/private"_s.arg(secrets[0], secrets[1], secrets[2], secrets[3]), 8192);
    for (const QString& secret : secrets)
        require(!redacted.contains(secret), redactionLeak);
}

QString run()
{
    const auto folder = FixtureFolder::temporary(u"Dravlin-M6-Stable-Acceptance-"_s);
    const auto clipboard =
        std::make_shared<ClipboardStorage>(ClipboardStoragePaths(folder.pathOf(u"source/clipboard"_s)));
    const FixtureStores stores(folder.pathOf(u"source"_s));
    storeCopies(*clipboard);
    storeRecords(stores);

    const QString archive = folder.pathOf(u"personal-stable.dravlin-backup"_s);
    const PersonalStableArchiveCoordinator backups(
        clipboard, stores.workspace, stores.productivity, stores.windowLayouts);
    const PersonalStableArchiveValidation validation = backups.createBackup(archive, afterStart(500));
    const PersonalStableRestoreResult restored = PersonalStableArchiveCoordinator::restoreToFreshRoots(archive,
        {folder.pathOf(u"restored/clipboard"_s), folder.pathOf(u"restored/workspace"_s),
            folder.pathOf(u"restored/productivity"_s), folder.pathOf(u"restored/windows"_s)});
    require(restored == stored, backupRoundTrip);

    checkTampering(archive, folder.pathOf(u"tampered.dravlin-backup"_s));
    checkRedaction();
    clipboard->health(); // the history must still be readable

    const auto validate = [&archive] { PersonalStableArchiveCoordinator::validateArchive(archive); };
    const double p95 =
        withinBudget(percentile95(samplesOf(30, validate, 1), P95Rule::nearestRank), 50, validationBudgetExceeded);
    return u"archive=%1 files/%2 bytes; restored clipboard=%3 notes=%4; checksummed backup/restore + tamper rejection "
           "+ support-safe diagnostics PASS; archive validation p95 %5 ms."_s.arg(QString::number(validation.fileCount),
               QString::number(validation.totalBytes), QString::number(restored.clipboardItemCount),
               QString::number(restored.noteCount), threeDecimals(p95));
}

}

// Backs up a history and the three documents, restores them, and has a changed copy refused.
const SelfCheckMode personalStableAcceptance{
    "M6 personal-stable smoke"_L1, run, FailureEnding::described<PersonalStableAcceptanceError>};
