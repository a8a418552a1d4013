#pragma once

#include <functional>

class QObject;

// Acts as soon as the desktop's tray takes icons or is known to be missing, and anew whenever that changes, since Qt
// looks only once. Ends with the object.
void whenTrayChanges(QObject& object, const std::function<void()>& act);
