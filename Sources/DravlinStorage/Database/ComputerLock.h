#pragma once

#include "Base/Descriptor.h"

#include <QString>

// A home folder may lie on a server, and be in use on several computers at once. What SQLite shares between the users
// of a write-ahead journal is memory, which ends at each computer, so two of them would destroy the database.
//
// Any number of processes on one computer get the lock of a folder, as long as none on another one has it: then this
// throws DatabaseError::busy. A disk without such locks refuses nobody.
[[nodiscard]] Descriptor lockForThisComputer(const QString& folder);
