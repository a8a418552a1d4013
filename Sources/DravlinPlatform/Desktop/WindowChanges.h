#pragma once

#include <functional>

class QObject;

// Each time that the desktop has given the keyboard to another window, shown or hidden one of ours, or brought one to
// the front, for as long as the object lives. GNOME counts menus, too.
void whenWindowsChange(QObject& object, const std::function<void()>& act);
