#pragma once

#include "Clipboard/ClipboardCaptureEvent.h"
#include "ClipboardRecords/ClipboardStorageResults.h"

// Which item of the history stands for the clipboard's last copy. Safe to call from every thread.
namespace LastCopy {

// How the user came upon an item. Of files that were copied together, the first row stands for all; but whoever looks
// for one by its name wants that alone.
enum class Found { inTheList, byItsText };

void remember(const ClipboardCaptureEvent& event, const ClipboardPersistResult& result);

// The change of the clipboard that brought the item, if that is the last copy.
std::optional<qint64> changeCountOf(const QString& id, Found found = Found::inTheList);

}
