#pragma once

#include <QByteArray>

// By which a program in a sandbox reads a copied file that it doesn't see: it hands the key to the desktop's portal.
// All others ask for it first, too, and would get no file where the portal fails, so they are offered none.
namespace FileKey {

bool isNeeded(const QByteArray& address, qint64 processID);
// Empty where the portal refuses or doesn't answer at once. The last one alone is good, and no longer than Dravlin
// runs.
QByteArray of(const QByteArray& address);

}
