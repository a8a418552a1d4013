#pragma once

#include <QtGlobal>

#include <functional>

class QObject;

// Each time that the desktop has given the keyboard to another window, shown or hidden one of ours, or brought one to
// the front, for as long as the object lives. GNOME counts menus, too.
//
// Qt hears nothing of the keyboard of a barred window, below a dialog that keeps the keys from it. It would ask for
// them there, even while the keyboard is on its way elsewhere. If the window still has it once the dialog has gone, Qt
// hears so then. Nor does it hear what GNOME calls an icon, though it isn't minimized.
void whenWindowsChange(
    QObject& object, const std::function<void()>& act, const std::function<bool(quint32 window)>& isBarred);
