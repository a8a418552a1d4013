#pragma once

#include <QStringList>

// The words between runs of white space. What counts as white space is QChar::isSpace, so QString::trimmed() and
// QString::simplified() go with it.
QStringList words(const QString& text);
