#pragma once

#include "Clipboard/ClipboardCaptureEvent.h"
#include "ClipboardRecords/ClipboardStorageResults.h"

// Which item of the history stands for the clipboard's last copy. Safe to call from every thread.
namespace LastCopy {

void remember(const ClipboardCaptureEvent& event, const ClipboardPersistResult& result);

// The change of the clipboard that brought the item, if that is the last copy.
std::optional<qint64> changeCountOf(const QString& id);

}
