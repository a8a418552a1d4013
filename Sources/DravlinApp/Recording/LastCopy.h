#pragma once

#include "Clipboard/ClipboardCaptureEvent.h"
#include "ClipboardRecords/ClipboardStorageResults.h"

// Which items of the history the clipboard's last copy has become. Safe to call from every thread.
namespace LastCopy {

void remember(const ClipboardCaptureEvent& event, const ClipboardPersistResult& result);

// The change of the clipboard that brought the item, if it is the last copy, or one of the files of that.
std::optional<qint64> changeCountOf(const QString& itemID);

}
