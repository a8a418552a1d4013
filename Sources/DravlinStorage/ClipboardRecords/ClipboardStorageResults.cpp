#include "ClipboardRecords/ClipboardStorageResults.h"

namespace {

QStringList sorted(QStringList paths)
{
    paths.sort();
    return paths;
}

}

ClipboardHistoryMutationResult::ClipboardHistoryMutationResult(
    qint64 itemCount, const QStringList& removedPaths, const QStringList& orphanedPaths)
    : deletedItemCount(itemCount), removedAttachmentPaths(sorted(removedPaths)),
      orphanedAttachmentPaths(sorted(orphanedPaths))
{
}

OrphanCleanupResult::OrphanCleanupResult(const QStringList& paths) : removedPaths(sorted(paths)) { }
