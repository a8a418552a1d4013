#pragma once

#include <QString>

// What a terminal or a script can do with the clipboard history. Each prints its own words and gives the exit status.
namespace ClipboardCommandLine {

// These leave a process behind that holds the copy: call them before any thread starts.
int copyBack(const QString& itemID);
int autoPaste(const QString& itemID);
int copySearch(const QString& text);
int autoPasteSearch(const QString& text);

int exclude(const QString& application);
int include(const QString& application);
int listExcluded();

}
