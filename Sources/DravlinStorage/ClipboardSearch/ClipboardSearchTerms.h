#pragma once

#include <QStringList>

#include <optional>

// As the words of texts are compared: without letter case, optional marks, character width and the letters that many
// have no key for. No other character is replaced by a similar one.
QString foldedForSearch(const QString& text);

// What an item of the history is found by, and what a typed text looks for: the distinct words of the texts, without
// letter case, accents and character width, and each emoji or symbol beyond ASCII by itself. Sorted.
QStringList normalizedSearchTerms(const QList<std::optional<QString>>& texts);
