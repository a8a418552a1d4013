#pragma once

#include "Launcher/LauncherSearch.h"
#include "Launcher/LauncherSource.h"
#include "Launcher/SourceAnswer.h"

// The rows of matches that their index has scored. The offset places their kind among the others.
template <typename Match>
SourceAnswer scoredRows(const QList<Match>& matches, int offset)
{
    SourceAnswer answer;
    answer.results.reserve(matches.size());
    for (const Match& match : matches)
        answer.results.append({match, match.score + offset});
    return answer;
}

// For a source whose store didn't open. Whoever asks for its scope must not take "No matches" for the truth.
inline SourceQuery withoutStore(const LauncherSearch& search, LauncherQueryScope scope, const QString& notice)
{
    if (search.route.scope != scope)
        return {};
    return [notice](std::stop_token) { return SourceAnswer{.notice = notice}; };
}
