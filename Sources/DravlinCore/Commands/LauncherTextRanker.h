#pragma once

#include <QStringList>

#include <optional>

// How well a typed text fits a candidate, from 360 to 1000; no score means no match. Runs for every candidate on every
// keystroke, so an index keeps its texts normalized and calls scoreNormalized.
namespace LauncherTextRanker {

// Lower-cased, with single blanks in place of white space and of the separators _ - . / \ : ( ) [ ]
QString normalizeForRanking(const QString& text);

std::optional<int> score(
    const QString& query, const QString& candidate, const QStringList& aliases = {}, const QStringList& keywords = {});

// All four texts as normalizeForRanking gives them.
std::optional<int> scoreNormalized(const QString& normalizedQuery, const QString& normalizedCandidate,
    const QStringList& normalizedAliases = {}, const QStringList& normalizedKeywords = {});

}
