#include "Archives/DravlinUserDataArchiveCodec.h"

#include "Documents/ArchiveFile.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkspaceStore.h"

namespace {

constexpr ArchiveFile<DravlinUserDataArchivePayload, DravlinUserDataArchiveError> archive = {
    .formatVersion = DravlinUserDataArchiveCodec::archiveFormatVersion,
    .maximumBytes = DravlinUserDataArchiveCodec::maximumArchiveBytes,
    .validate = DravlinUserDataArchiveCodec::validate,
    .corrupt = DravlinUserDataArchiveError::corruptArchive,
    .invalidChecksum = DravlinUserDataArchiveError::invalidChecksum,
};

}

void DravlinUserDataArchiveCodec::write(const DravlinUserDataArchivePayload& payload, const QString& path)
{
    archive.write(payload, path);
}

DravlinUserDataArchivePayload DravlinUserDataArchiveCodec::read(const QString& path) { return archive.read(path); }

void DravlinUserDataArchiveCodec::validate(const DravlinUserDataArchivePayload& payload)
{
    WorkspaceStore::validateDocument(payload.workspace);
    ProductivityStore::validateDocument(payload.productivity);
    WindowLayoutStore::validateDocument(payload.windowLayouts);
}
