#pragma once

class DatabaseConnection;

namespace ClipboardSchema {

inline constexpr int version = 10;

// Makes an empty or old database one of this version, for use by several processes at once. Throws
// unsupportedSchemaVersion for a newer one, before anything of it is changed.
void bringUpToDate(DatabaseConnection& connection);

}
