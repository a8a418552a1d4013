#pragma once

#include <QByteArray>

// The desktop's word that the user has just asked for a program. It lets one that runs already come to the front and
// take the keyboard, and goes along in the environment or over the bus. Empty on Wayland desktops that give us none.
QByteArray startToken();
