#pragma once

#include "Commands/CommandDescriptor.h"
#include "Ranking/KeepBest.h"
#include "Ranking/LauncherTextRanker.h"

// A command of an extension as the launcher finds it, prepared once for all searches.
struct SearchableExtensionCommand {
    struct InvocationLabel { // with the space behind it
        QString lowercaseValue;
        qsizetype length; // in characters
    };

    // With the identifier that it has within its manifest.
    SearchableExtensionCommand(const CommandDescriptor& launcherCommand, const QString& commandID);

    CommandDescriptor descriptor;
    LauncherTextRanker::Candidate candidate;
    // What may stand before an argument: its identifier, title and aliases, the longest first. None if it takes none.
    QList<InvocationLabel> invocationLabels;
};

struct ExtensionCommandSearchMatch {
    CommandDescriptor descriptor;
    int score = 0;
    std::optional<QString> invocationArgument; // "Ada" of "hello Ada"
};

// A command is found by its texts or, where they don't fit, by a label with an argument behind it.
class ExtensionCommandSearch {
public:
    ExtensionCommandSearch(const QString& query, int labelScore, LauncherTextRanker::Letters letters);

    // The best first; equal scores in the order of their titles, then as given. At least one has room.
    template <std::derived_from<SearchableExtensionCommand> Command>
    QList<ExtensionCommandSearchMatch> bestOf(const QList<Command>& commands, qsizetype limit) const
    {
        QList<Hit> hits;
        for (const Command& command : commands) {
            if (auto found = hit(command))
                hits.append(std::move(*found));
        }
        return best(std::move(hits), limit);
    }

private:
    struct Hit : ScoredRecord<SearchableExtensionCommand> {
        std::optional<QString> argument = std::nullopt;
    };

    std::optional<Hit> hit(const SearchableExtensionCommand& command) const;
    std::optional<QString> argumentFor(const SearchableExtensionCommand& command) const;
    static QList<ExtensionCommandSearchMatch> best(QList<Hit> hits, qsizetype limit);

    const QString m_trimmed;
    const QString m_normalized;
    const QString m_lowered;
    const int m_labelScore;
    const LauncherTextRanker::Letters m_letters;
};
