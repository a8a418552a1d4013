#pragma once

#include "Archives/PersonalStableArchive.h"

// The files of a personal backup, whatever is in them. Anybody may have changed the folder, so no link in it is
// followed, and nothing is read before the limits are known to hold. Throws PersonalStableArchiveError and FileError.
namespace PersonalStableArchiveFolder {

inline constexpr qsizetype maximumFiles = 8192;
inline constexpr qint64 maximumArchiveBytes = 512 * 1024 * 1024;
inline constexpr qint64 maximumManifestBytes = 2 * 1024 * 1024;

// What the manifest has to list, sorted by path.
QList<PersonalStableArchiveFile> collectFileEntries(const QString& root);

// Only reads.
PersonalStableArchiveValidation validate(const QString& archive);

// The files of a folder but for its manifest, into an archive or out of one.
void copy(const QString& source, const QString& destination);

}
