#include "Base/Words.h"

QStringList words(const QString& text) { return text.simplified().split(u' ', Qt::SkipEmptyParts); }
