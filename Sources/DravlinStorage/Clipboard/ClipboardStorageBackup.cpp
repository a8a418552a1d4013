#include "Clipboard/ClipboardStorage.h"

#include "Base/Files.h"
#include "Base/UUID.h"
#include "ClipboardRecords/ClipboardStorageError.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

ClipboardStorageBackup ClipboardStorage::createBackup(Date now)
{
    const Descriptor ours = turn();
    const QString root =
        m_paths.backups + u"/clipboard-"_s + ISO8601::text(now).replace(u':', u'-') + u'-' + newLowerCaseUUID();
    const ClipboardStorageBackup backup{
        root, root + u"/dravlin.sqlite"_s, root + u"/Attachments"_s, root + u"/manifest.json"_s};
    Files::createFolder(backup.root);
    m_repository.createDatabaseBackup(backup.database);

    const AttachmentStore copies(backup.attachments);
    copies.prepare();
    const QList<StoredAttachmentRecord> attachments = m_repository.attachmentRecords();
    for (const StoredAttachmentRecord& attachment : attachments) {
        const AttachmentIntegrity integrity =
            m_attachmentStore.verify(attachment.relativePath, attachment.checksum, attachment.byteSize);
        if (!std::holds_alternative<AttachmentAvailable>(integrity))
            throw Error(ClipboardStorageError::backupAttachmentUnavailable, {attachment.relativePath});
        const QString destination = copies.resolve(attachment.relativePath);
        Files::createFolder(QFileInfo(destination).path());
        if (!QFile::copy(m_attachmentStore.resolve(attachment.relativePath), destination))
            throw Error(FileError::unwritable, {destination});
    }

    const ClipboardStorageBackupManifest manifest{.schemaVersion = SQLiteClipboardRepository::schemaVersion,
        .createdAt = now,
        .attachmentCount = attachments.size()};
    Files::write(backup.manifest, Json::encode(manifest, Json::Layout::indented));
    return backup;
}
