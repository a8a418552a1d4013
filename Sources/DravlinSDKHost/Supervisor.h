#pragma once

// Reads one request, has it run, writes one response and ends. SIGTERM cancels the run, and is answered too.
[[noreturn]] void supervisorMain();
