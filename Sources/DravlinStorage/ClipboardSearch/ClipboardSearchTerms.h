#pragma once

#include <QStringList>

#include <optional>

// What an item of the history is found by, and what a typed text looks for: the distinct words of the texts, without
// letter case, accents and character width, and each emoji or symbol beyond ASCII by itself. Sorted.
QStringList normalizedSearchTerms(const QList<std::optional<QString>>& texts);
