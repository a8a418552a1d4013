#include "Clipboard/ClipboardStorageHealth.h"

#include "ClipboardTables/ClipboardSchema.h"

using namespace Qt::StringLiterals;

bool ClipboardStorageHealth::isHealthy() const
{
    return schemaVersion == ClipboardSchema::version && journalMode.toLower() == "wal"_L1 && foreignKeysEnabled
        && integrityCheck.toLower() == "ok"_L1 && searchSyncTriggerCount == 0 && searchPendingMutationCount >= 0
        && searchLastRebuildItemCount >= 0;
}
