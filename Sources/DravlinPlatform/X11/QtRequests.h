#pragma once

namespace X11 {

// Until the server has heard all that Qt has asked of it so far. Safe to call from every thread.
void waitForQt();

}
