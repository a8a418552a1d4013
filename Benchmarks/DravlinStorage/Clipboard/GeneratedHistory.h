#pragma once

#include "Clipboard/ClipboardStorage.h"

// A clipboard history as years of use leave it, the same in every run: texts of 5 to 5,000 words, most of them short,
// whose words are as unevenly frequent as those of a language, and an image now and then.
QList<PendingStoredItem> generatedHistory(int itemCount);

// What people type who look for one of the texts: some of its words, the last one not finished.
QStringList generatedSearches(int wordCount);
