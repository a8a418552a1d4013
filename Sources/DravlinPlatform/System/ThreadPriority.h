#pragma once

// For a thread that works while nobody waits for it, and the programs that it starts. It stays so: only root may make a
// thread faster again.
void lowerThreadPriority();
