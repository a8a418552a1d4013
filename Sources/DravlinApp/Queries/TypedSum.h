#pragma once

#include "Calculator/UnansweredSum.h"

class ClipboardStorage;
struct LauncherSearch;

// The sum that was typed among all rows, if it has no answer. No copy is meant that merely has its numbers, nor a
// note if they are prices. Reads the last copy, which may have been pasted into it. The storage may be null.
std::optional<UnansweredSum> typedSum(const LauncherSearch& search, const ClipboardStorage* storage);
