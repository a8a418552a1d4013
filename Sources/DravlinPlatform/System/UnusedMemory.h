#pragma once

// Memory that was freed stays with the thread that used it, so each of them would keep its largest search for good.
// Takes some milliseconds; any thread may call it.
void giveBackUnusedMemory();

// Once a large picture was freed, blocks of its size would share the room of small ones, which then rarely empties. For
// the start of the process.
void keepLargeBlocksApart();
