#pragma once

#include <QString>

// People change between desktops with one home folder, and what one of them has allowed or was told doesn't hold for
// the others. Gives the name under which the present one keeps such a preference. What a former Dravlin kept for all
// together goes to the desktop that asks first.
QString ownOfDesktop(const QString& suite, const QString& key);
