#pragma once

#include <QString>

struct ClipboardStorageHealth {
    qint64 schemaVersion = 0;
    QString sqliteVersion;
    QString journalMode;
    bool foreignKeysEnabled = false;
    QString integrityCheck; // "ok", or the first thing found wrong
    qint64 searchSyncTriggerCount = 0; // left behind by old versions
    qint64 searchPendingMutationCount = 0;
    qint64 searchLastRebuildItemCount = 0;
    qint64 itemCount = 0;
    qint64 attachmentCount = 0;

    bool isHealthy() const;
    bool operator==(const ClipboardStorageHealth&) const = default;
};
