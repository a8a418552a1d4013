#pragma once

#include "Base/Date.h"
#include "Base/Enumeration.h"

#include <variant>

// What an attachment file is to its item: the image itself, or a form of its text.
enum class StoredAttachmentRole { primary, rtf, html };

// A file as the attachment store wrote or found it.
struct AttachmentDescriptor {
    QString relativePath; // below the attachment folder
    QString checksum; // SHA-256, 64 lower-case hexadecimal digits
    qint64 byteSize = 0;
    QString mediaType; // "public.png"
    bool wasCreated = false; // or else it was there before, intact

    bool operator==(const AttachmentDescriptor&) const = default;
};

// A file as the database knows it. Equal contents are one file and one record, however many items show them.
struct StoredAttachmentRecord {
    QString id;
    QString relativePath;
    QString checksum;
    qint64 byteSize = 0;
    QString mediaType;
    std::optional<qint64> width; // never filled in so far
    std::optional<qint64> height;
    Date createdAt;

    bool operator==(const StoredAttachmentRecord&) const = default;
};

struct AttachmentAvailable {
    bool operator==(const AttachmentAvailable&) const = default;
};
struct AttachmentMissing {
    bool operator==(const AttachmentMissing&) const = default;
};
struct AttachmentSizeMismatch {
    qint64 actual = 0;
    bool operator==(const AttachmentSizeMismatch&) const = default;
};
struct AttachmentChecksumMismatch {
    QString actual;
    bool operator==(const AttachmentChecksumMismatch&) const = default;
};
using AttachmentIntegrity =
    std::variant<AttachmentAvailable, AttachmentMissing, AttachmentSizeMismatch, AttachmentChecksumMismatch>;

struct AttachmentHealthRecord {
    StoredAttachmentRecord attachment;
    AttachmentIntegrity integrity;

    bool operator==(const AttachmentHealthRecord&) const = default;
};
