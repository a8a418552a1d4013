#include "System/UnusedMemory.h"

#include <malloc.h>

void giveBackUnusedMemory() { ::malloc_trim(0); }
