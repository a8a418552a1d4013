#pragma once

#include <QStringList>

enum class ApplicationRuleError { unknownApplication };

// The applications of a rule as they are stored: by their identifiers. People know them by their names, or by a word of
// those, such as "Writer". Refuses what no application is called, unless it was in the rule before: that may come from
// another computer.
QStringList applicationIdentifiers(const QStringList& typed, const QStringList& before);
