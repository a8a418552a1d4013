#pragma once

#include <functional>

class QObject;

// Acts each time that another window is the active one, for as long as the object lives. The desktop tells by itself.
void whenActiveWindowChanges(QObject& object, const std::function<void()>& act);
