#pragma once

// GNOME's overview, with which each login begins, covers every window and takes what is typed. Closes it, and answers
// whether there was one to close, once it has let go of the keyboard.
bool leaveOverview();
