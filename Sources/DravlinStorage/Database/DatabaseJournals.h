#pragma once

#include <QString>

// The write-ahead journal of a database and the index of it, two files that SQLite finds by their names alone. It would
// play them into whatever file has taken the database's place since, such as one from a backup, and damage that. So
// each is marked with the file that it belongs to, also for the next start after this process was killed.
//
// Not every disk keeps marks. There whoever has the database open empties its journal after each change, in case they
// are killed, and removes both files once another one has taken its place.
namespace DatabaseJournals {

[[nodiscard]] bool mark(const QString& database); // once it is open; false where the disk keeps no marks
void removeThoseOfFormerFile(const QString& database); // before it is opened
void remove(const QString& database); // once another file has taken its place

}
