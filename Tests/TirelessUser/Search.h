#pragma once

#include "Person.h"

// What people look for with a scope, such as "clip: ": by its first letters, by its key, or by its button.
enum class Kind { copy, application, file, quicklink, snippet, calculation, window, setting };

// Opens the launcher from the letter and types the text, whole, in pieces, or after something else.
void lookFor(Person& person, Kind kind, const QString& text);
// Presses a key for the selected row. Whatever it does, the launcher then leads back to the letter.
void take(Person& person, const QString& key = QStringLiteral("enter"));
// Both, without a look at the row.
void findAndTake(Person& person, Kind kind, const QString& text, const QString& key = QStringLiteral("enter"));

// The same for what opens in another program. They go on there, wherever the keyboard is until its window comes.
void findAndOpen(Person& person, Kind kind, const QString& text, const QString& key = QStringLiteral("enter"));

// Waits until the row with this name is the one that Return takes, and is in sight.
void awaitRow(Person& person, const QString& name);
