#include "System/ThreadPriority.h"

#include <sys/resource.h>

void lowerThreadPriority()
{
    constexpr int lowest = 19;
    constexpr id_t thisThread = 0; // to Linux, a thread is what others call a process
    ::setpriority(PRIO_PROCESS, thisThread, lowest);
}
