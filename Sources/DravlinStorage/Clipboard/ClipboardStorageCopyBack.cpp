#include "Clipboard/ClipboardStorage.h"

#include "ClipboardRecords/ClipboardStorageError.h"
#include "ClipboardRecords/ClipboardStorageMetadata.h"

using namespace Qt::StringLiterals;

namespace {

ClipboardCopyBackContent copyBackContent(
    const StoredClipboardItem& item, const SQLiteClipboardRepository& repository, const AttachmentStore& store)
{
    const auto read = [&](const StoredAttachmentRecord& record) {
        return ClipboardCopyBackBinaryRepresentation{
            record.mediaType, store.readVerified(record.relativePath, record.checksum, record.byteSize)};
    };
    const auto readRichText = [&] {
        QList<ClipboardCopyBackBinaryRepresentation> representations;
        for (const auto& [role, record] : repository.attachments(item.id))
            representations.append(read(record));
        return representations;
    };
    const auto address = [&] { return item.normalizedText ? Address::parse(*item.normalizedText) : std::nullopt; };

    switch (item.contentKind) {
    case StoredClipboardContentKind::text:
        if (item.normalizedText)
            return ClipboardCopyBackText{*item.normalizedText, readRichText()};
        break;
    case StoredClipboardContentKind::url:
        if (const auto url = address())
            return ClipboardCopyBackURL{*url};
        break;
    case StoredClipboardContentKind::fileURL:
        if (const auto url = address(); url && url->hasScheme("file"_L1))
            return ClipboardCopyBackFileURL{*url};
        break;
    case StoredClipboardContentKind::image:
        if (const auto image =
                item.primaryAttachmentID ? repository.attachment(*item.primaryAttachmentID) : std::nullopt)
            return ClipboardCopyBackImage{read(*image)};
        break;
    case StoredClipboardContentKind::color:
        if (item.normalizedText)
            return ClipboardCopyBackColorHex{
                *item.normalizedText, ClipboardStorageMetadataV2::spellingIn(item.metadataJSON)};
        break;
    case StoredClipboardContentKind::richText:
        if (const auto representations = readRichText(); !representations.isEmpty())
            return ClipboardCopyBackRichText{representations};
        break;
    }
    throw Error(ClipboardStorageError::copyBackPayloadUnavailable, {item.id});
}

}

std::optional<ClipboardCopyBackPayload> ClipboardStorage::copyBackPayload(const QString& id) const
{
    const auto item = m_repository.item(id);
    if (!item)
        return std::nullopt;
    // A deletion doesn't wait for us. If the item is still there in the end, so was all that belongs to it.
    const auto isStillThere = [&] { return m_repository.item(id).has_value(); };
    try {
        const ClipboardCopyBackContent content = copyBackContent(*item, m_repository, m_attachmentStore);
        return isStillThere() ? std::optional(ClipboardCopyBackPayload{id, content}) : std::nullopt;
    } catch (const AnyError&) {
        if (isStillThere())
            throw;
        return std::nullopt;
    }
}

std::optional<ClipboardCopyBackPayload> ClipboardStorage::plainTextCopyBackPayload(const QString& id) const
{
    const auto item = m_repository.item(id);
    if (!item)
        return std::nullopt;
    const bool isImage = item->contentKind == StoredClipboardContentKind::image;
    const std::optional<QString> text = isImage ? item->searchableOCRText : item->copiedText();
    if (!text || text->isEmpty())
        return std::nullopt;
    const bool isFile = item->contentKind == StoredClipboardContentKind::fileURL;
    const auto file = isFile ? Address::parse(*text) : std::nullopt;
    const QString plain = file ? pastedPathOrAddress(*file) : *text;
    if (!isImage) { // whose row would paste the picture
        const std::lock_guard lock(m_plainCopyLock);
        m_plainCopy = {id, ClipboardFingerprinter::fingerprint(ClipboardTextContent{plain, {}}).value};
    }
    return ClipboardCopyBackPayload{id, ClipboardCopyBackText{plain, {}}};
}
