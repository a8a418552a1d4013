#pragma once

#include <functional>

class QObject;

// These act for as long as the object lives. The desktop tells by itself.

void whenActiveWindowChanges(QObject& object, const std::function<void()>& act); // to another
void whenWindowsComeOrGo(QObject& object, const std::function<void()>& act); // GNOME counts menus, too
