#pragma once

// Lets the application end in good order when the session closes, somebody stops it, or Ctrl+C is typed where it was
// started: its event loop quits. Call this once, when the application object exists.
void quitOnTerminationSignals();
