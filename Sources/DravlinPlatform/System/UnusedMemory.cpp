#include "System/UnusedMemory.h"

#include <malloc.h>

void giveBackUnusedMemory() { ::malloc_trim(0); }

void keepLargeBlocksApart()
{
    constexpr int mebibyte = 1024 * 1024;
    ::mallopt(M_MMAP_THRESHOLD, mebibyte);
    ::mallopt(M_TRIM_THRESHOLD, 8 * mebibyte); // or each search would ask the system anew for the room of the last
}
