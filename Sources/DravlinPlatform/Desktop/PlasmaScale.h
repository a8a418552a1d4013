#pragma once

// From now on, Qt draws as large as Plasma tells the programs that run through XWayland. That changes with each display
// that is plugged in or out, and Qt alone asks for it only once. Does nothing on other desktops.
void followPlasmaScale();
