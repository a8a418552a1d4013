#pragma once

namespace InsertKey {

// By a screen reader, for its own commands. The native program that had the keyboard when the launcher was called then
// never hears of this key.
bool isTaken();

}
