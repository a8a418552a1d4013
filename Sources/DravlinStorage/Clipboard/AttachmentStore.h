#pragma once

#include "ClipboardRecords/StoredAttachment.h"

#include <QByteArray>
#include <QSet>

enum class AttachmentStoreError {
    invalidRelativePath,
    existingAttachmentCorrupt // the file that should hold certain bytes holds others, or is gone
};

// The files of the clipboard history. Each is named after the SHA-256 of its bytes, so equal bytes are one file. A file
// is there whole or not at all, and never changes. What the file system refuses is thrown as FileError.
//
// The store keeps nothing in memory and locks nothing: ClipboardStorage decides who may write and remove.
class AttachmentStore {
public:
    enum class DamagedFile { refuse, replace };

    explicit AttachmentStore(const QString& root);
    void prepare() const; // makes the folder

    // Once it returns, not even a power cut takes the file away. A damaged file in the place of these bytes throws
    // existingAttachmentCorrupt, or gives way.
    AttachmentDescriptor write(
        const QByteArray& data, const QString& mediaType, DamagedFile damagedFile = DamagedFile::refuse) const;

    // The absolute path of a file in the folder, there or not. Throws invalidRelativePath for any path that isn't made
    // of plain names.
    QString resolve(const QString& relativePath) const;

    AttachmentIntegrity verify(
        const QString& relativePath, const QString& expectedChecksum, qint64 expectedByteSize) const;
    // The very bytes that were verified; throws existingAttachmentCorrupt unless all is well.
    QByteArray readVerified(
        const QString& relativePath, const QString& expectedChecksum, qint64 expectedByteSize) const;

    void remove(const QString& relativePath) const; // a missing file is no error
    QSet<QString> allStoredRelativePaths() const; // but for hidden files

private:
    QString m_root;
};
