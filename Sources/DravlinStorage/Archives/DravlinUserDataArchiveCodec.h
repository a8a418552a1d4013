#pragma once

#include "Workspace/DravlinUserDataArchivePayload.h"

enum class DravlinUserDataArchiveError {
    unsupportedFormatVersion, // carries the version found
    archiveTooLarge,
    corruptArchive,
    invalidChecksum,
    importFailed
};

// The file that carries notes, preferences, quicklinks, snippets and window layouts to another machine. Throws
// DravlinUserDataArchiveError, FileError, and the error of a store whose rules a document breaks.
namespace DravlinUserDataArchiveCodec {

inline constexpr qint64 archiveFormatVersion = 1;
inline constexpr qsizetype maximumArchiveBytes = 32 * 1024 * 1024;

void write(const DravlinUserDataArchivePayload& payload, const QString& path);
DravlinUserDataArchivePayload read(const QString& path);
void validate(const DravlinUserDataArchivePayload& payload);

}
