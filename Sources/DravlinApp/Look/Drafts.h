#pragma once

#include <QMap>
#include <QString>

// What somebody typed into a form and has neither saved nor thrown away. It is on the disk a moment after the last key,
// so it outlives Escape, quitting, and a session that ends without a word. Main thread alone.
namespace Drafts {

using Texts = QMap<QString, QString>; // by the names of their fields

// None where nothing is kept under that name, which may be any text.
Texts kept(const QString& name);
void keep(const QString& name, const Texts& texts);
void forget(const QString& name);

}
