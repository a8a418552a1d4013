#pragma once

// Memory that was freed stays with the thread that used it, so each of them would keep its largest search for good.
// Takes some milliseconds; any thread may call it.
void giveBackUnusedMemory();

// Keeps large blocks out of the heap, so that each goes back to the system when it is freed. Without this, the
// allocator would move blocks into the heap from the size of the largest that was ever freed. For the start of the
// process.
void keepLargeBlocksApart();
