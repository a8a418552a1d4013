#pragma once

#include "Base/Error.h"

// Why SQLite refused. Each carries SQLite's own message. Whatever was being written is undone.
enum class DatabaseError {
    busy, // another process kept the database for too long
    diskFull,
    readOnly,
    cannotOpen,
    damaged, // or no database at all
    constraintViolated,
    failed
};
