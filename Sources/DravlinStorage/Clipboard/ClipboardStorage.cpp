#include "Clipboard/ClipboardStorage.h"

#include "Base/Files.h"
#include "Base/UUID.h"
#include "Clipboard/ClipboardFingerprinter.h"
#include "ClipboardRecords/ClipboardStorageMetadata.h"

#include <QScopeGuard>

using namespace Qt::StringLiterals;

namespace {

struct NewAttachment {
    StoredAttachmentRole role;
    QString mediaType;
    QByteArray data;
};

// What one captured content becomes in the history.
struct NewContent {
    StoredClipboardContentKind kind;
    std::optional<QString> text;
    std::optional<QString> utType;
    qint64 byteSize = 0;
    QList<NewAttachment> attachments;
};

QList<NewAttachment> richTextAttachments(const QList<ClipboardRichTextRepresentation>& representations)
{
    QList<NewAttachment> attachments;
    for (const ClipboardRichTextRepresentation& representation : representations) {
        const bool isHTML = representation.kind == ClipboardRichTextKind::html;
        attachments.append({isHTML ? StoredAttachmentRole::html : StoredAttachmentRole::rtf,
            isHTML ? u"public.html"_s : u"public.rtf"_s, representation.data});
    }
    return attachments;
}

qint64 byteCount(const QList<NewAttachment>& attachments)
{
    return std::accumulate(attachments.begin(), attachments.end(), qint64(0),
        [](qint64 sum, const NewAttachment& attachment) { return sum + attachment.data.size(); });
}

NewContent describe(const ClipboardTextContent& text)
{
    const QList<NewAttachment> attachments = richTextAttachments(text.richText);
    return {StoredClipboardContentKind::text, text.value, u"public.utf8-plain-text"_s,
        text.value.toUtf8().size() + byteCount(attachments), attachments};
}
NewContent describe(const ClipboardURLContent& content)
{
    const QString& text = content.url.text();
    return {StoredClipboardContentKind::url, text, u"public.url"_s, text.toUtf8().size(), {}};
}
NewContent describe(const ClipboardFileURLContent& content)
{
    const QString& text = content.url.text();
    return {StoredClipboardContentKind::fileURL, text, u"public.file-url"_s, text.toUtf8().size(), {}};
}
NewContent describe(const ClipboardImageContent& image)
{
    const QString type = u"public."_s + rawValue(image.format);
    return {StoredClipboardContentKind::image, std::nullopt, type, image.data.size(),
        {{StoredAttachmentRole::primary, type, image.data}}};
}
NewContent describe(const ClipboardColorContent& color)
{
    return {StoredClipboardContentKind::color, color.canonicalHex(), u"com.dravlin.color-rgba8"_s, 4, {}};
}
NewContent describe(const ClipboardRichTextContent& richText)
{
    const QList<NewAttachment> attachments = richTextAttachments(richText.representations);
    const auto type = attachments.isEmpty() ? std::nullopt : std::optional(attachments.first().mediaType);
    return {StoredClipboardContentKind::richText, std::nullopt, type, byteCount(attachments), attachments};
}

NewContent newContent(const ClipboardCapturedContent& content)
{
    return std::visit([](const auto& captured) { return describe(captured); }, content);
}

const ClipboardStoragePaths& prepared(const ClipboardStoragePaths& paths)
{
    paths.prepareDirectories();
    AttachmentStore(paths.attachments).prepare();
    return paths;
}

// The attachment files that a change wrote. They go again unless it succeeds.
class NewFiles {
public:
    explicit NewFiles(const AttachmentStore& store) : m_store(store) { }
    ~NewFiles()
    {
        for (const QString& relativePath : m_relativePaths) {
            try {
                m_store.remove(relativePath);
            } catch (const AnyError&) {
                // An orphan remains, which harms nobody. What stopped the change matters more.
            }
        }
    }

    AttachmentDescriptor write(const NewAttachment& attachment)
    {
        // Nobody could ever copy these bytes again if a damaged file kept their place.
        const AttachmentDescriptor written =
            m_store.write(attachment.data, attachment.mediaType, AttachmentStore::DamagedFile::replace);
        if (written.wasCreated)
            m_relativePaths.append(written.relativePath);
        return written;
    }
    void keep() { m_relativePaths.clear(); }

private:
    const AttachmentStore& m_store;
    QStringList m_relativePaths;
};

std::optional<QString> spellingOf(const ClipboardCapturedContent& content)
{
    const auto* const color = std::get_if<ClipboardColorContent>(&content);
    return color ? color->spelling : std::nullopt;
}

PendingStoredItem newItem(const ClipboardCaptureEvent& event, qsizetype index,
    const ClipboardContentFingerprint& fingerprint, NewFiles& newFiles)
{
    const NewContent content = newContent(event.contents[index]);
    const ClipboardSourceApplication source = event.sourceApplication.value_or(ClipboardSourceApplication());

    ClipboardStorageMetadataV2 metadata;
    metadata.captureChangeCount = event.changeCount;
    metadata.captureContentIndex = index;
    metadata.fingerprintVersion = fingerprint.version;
    metadata.spelling = spellingOf(event.contents[index]);
    QList<PendingStoredAttachment> attachments;
    for (const NewAttachment& attachment : content.attachments) {
        metadata.attachmentRoles.append(attachment.role);
        attachments.append({attachment.role, newFiles.write(attachment)});
    }
    return {
        .id = newLowerCaseUUID(),
        .contentKind = content.kind,
        .normalizedText = content.text,
        .sourceBundleID = source.bundleIdentifier,
        .sourceDisplayName = source.displayName,
        .contentHash = fingerprint.value,
        .fingerprintVersion = fingerprint.version,
        .createdAt = event.observedAt,
        .lastCapturedAt = event.observedAt,
        .byteSize = content.byteSize,
        .utType = content.utType,
        .metadataJSON = QString::fromUtf8(Json::encode(metadata)),
        .attachments = attachments,
    };
}

}

ClipboardStorage::ClipboardStorage(const ClipboardStoragePaths& paths)
    : m_paths(prepared(paths)), m_attachmentStore(paths.attachments), m_repository(paths.database)
{
}

ClipboardStorage ClipboardStorage::applicationSupport(const QString& bundleIdentifier)
{
    return ClipboardStorage(ClipboardStoragePaths::applicationSupport(bundleIdentifier));
}

// At the files, whose folders the user may have deleted.
Descriptor ClipboardStorage::turn() const
{
    m_paths.prepareDirectories();
    return Files::lockFolder(m_paths.root);
}

ClipboardPersistResult ClipboardStorage::persist(const ClipboardCaptureEvent& event)
{
    auto failure = qScopeGuard([this] { m_isMissingLastCopy = true; });
    const Descriptor ours = turn();
    QList<PendingStoredItem> newItems;
    QList<DuplicateTouch> touches;
    QStringList duplicateIDs;
    NewFiles newFiles(m_attachmentStore);

    for (qsizetype index = 0; index < event.contents.size(); ++index) {
        const ClipboardContentFingerprint fingerprint = ClipboardFingerprinter::fingerprint(event.contents[index]);
        const auto repeated = std::find_if(newItems.begin(), newItems.end(),
            [&](const PendingStoredItem& item) { return item.contentHash == fingerprint.value; });
        if (repeated != newItems.end()) {
            ++repeated->captureCount;
            duplicateIDs.append(repeated->id);
        } else if (const auto stored = m_repository.duplicateItemID(fingerprint.version, fingerprint.value)) {
            touches.append(
                {.itemID = *stored, .lastCapturedAt = event.observedAt, .spelling = spellingOf(event.contents[index])});
            duplicateIDs.append(*stored);
            // Copying something again mends what has happened to its files.
            for (const NewAttachment& attachment : newContent(event.contents[index]).attachments)
                newFiles.write(attachment);
        } else {
            newItems.append(newItem(event, index, fingerprint, newFiles));
        }
    }

    const ClipboardPersistResult result = m_repository.insert(newItems, touches, duplicateIDs);
    newFiles.keep();
    failure.dismiss();
    m_isMissingLastCopy = false;
    return result;
}
