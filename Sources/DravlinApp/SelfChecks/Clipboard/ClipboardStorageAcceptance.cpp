#include "SelfChecks/Modes.h"

#include "Base/Files.h"
#include "SelfChecks/Clipboard/ClipboardFixtures.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

enum class ClipboardStorageAcceptanceError {
    itemNotStored,
    unhealthyDatabase,
    attachmentsNotStored,
    backupIncomplete,
    orphanCleanup,
    damageUnnoticed,
    persistLatency
};
using enum ClipboardStorageAcceptanceError;

void checkReopening(const FixtureHistory& history)
{
    for (const StoredClipboardContentKind kind : allCases<StoredClipboardContentKind>()) {
        const QString id = history.insert(FixtureCopy::ofKind(kind));
        const auto item = ClipboardStorage(history.storage->paths()).item(id);
        require(item && item->contentKind == kind && item->sourceBundleID == fixtureApplication().bundleIdentifier,
            itemNotStored, {rawValue(kind)});
    }
    require(history.storage->health().isHealthy(), unhealthyDatabase);
    // The image, the HTML of the text, and the rich text.
    require(history.attachmentFiles().size() == 3 && areAttachmentsIntact(*history.storage), attachmentsNotStored);
}

// A backup is good when a history can be made of it.
void checkBackup(const FixtureHistory& history)
{
    const ClipboardStorageBackup backup = history.storage->createBackup(currentDate());
    const auto manifest = Json::decode<ClipboardStorageBackupManifest>(Files::read(backup.manifest, 4096));
    require(manifest.attachmentCount == history.attachmentFiles().size(), backupIncomplete);

    const ClipboardStoragePaths paths(history.folder.pathOf(u"Restored"_s));
    Files::createFolder(QFileInfo(paths.database).path());
    require(QFile::rename(backup.database, paths.database) && QDir().rename(backup.attachments, paths.attachments),
        backupIncomplete);
    const ClipboardStorage restored(paths);
    require(restored.search({}) == history.storage->search({}) && areAttachmentsIntact(restored), backupIncomplete);
}

void checkAttachmentCare(const FixtureHistory& history)
{
    const AttachmentStore files(history.storage->paths().attachments);
    const QSet<QString> needed = files.allStoredRelativePaths();
    const QString orphan = files.write("No item shows this.", u"public.rtf"_s).relativePath;
    require(history.storage->cleanupOrphanFiles().removedPaths == QStringList{orphan}
            && files.allStoredRelativePaths() == needed,
        orphanCleanup);

    // At its old size, so that only the checksum can tell.
    const QString damaged = files.resolve(*needed.begin());
    Files::write(damaged, QByteArray(QFileInfo(damaged).size(), 'x'));
    require(!areAttachmentsIntact(*history.storage), damageUnnoticed);
}

QList<double> persistSamples(const FixtureHistory& history)
{
    constexpr int warmUpCount = 20;
    QList<double> samples;
    for (int number = 0; number < warmUpCount + 200; ++number) {
        const auto copy = FixtureCopy::longText(number);
        samples.append(millisecondsOf([&] { require(!history.insert(copy).isEmpty(), itemNotStored, {u"text"_s}); }));
    }
    return samples.sliced(warmUpCount);
}

QString run()
{
    const FixtureHistory history(u"storage"_s);
    checkReopening(history);
    checkBackup(history);
    checkAttachmentCare(history);
    return u"reopening + backup + orphan clean-up + attachment check PASS; new 4 KiB persist p95 %1 ms."_s.arg(
        p95WithinClipboardBudget(persistSamples(history), persistLatency));
}

}

const SelfCheckMode clipboardStorageAcceptance{"Clipboard storage smoke"_L1, run};
