#include "System/UnusedMemory.h"

#include <malloc.h>

void giveBackUnusedMemory() { ::malloc_trim(0); }

void keepLargeBlocksApart()
{
    constexpr int mebibyte = 1024 * 1024;
    ::mallopt(M_MMAP_THRESHOLD, mebibyte);
    ::mallopt(M_TRIM_THRESHOLD, 8 * mebibyte); // else it would shrink with the former, and grow anew at each keystroke
}
