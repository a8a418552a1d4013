#pragma once

#include <QString>

// Whether GTK draws dark windows with the theme that the desktop names, whatever that is called. Asking GTK itself
// would take as long as half a start of Dravlin.
bool isGtkDark(const QString& theme);
