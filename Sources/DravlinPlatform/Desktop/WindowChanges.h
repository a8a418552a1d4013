#pragma once

#include <functional>

class QObject;

// Each time that the desktop has given the keyboard to another window, shown or hidden one of ours, or brought one to
// the front, for as long as the object lives. GNOME counts menus, too.
//
// From then on, Qt no longer leads from a window to the dialog that keeps the keys from it, which is left to who acts:
// it would do so even while the keyboard is on its way elsewhere, and take it there.
void whenWindowsChange(QObject& object, const std::function<void()>& act);
