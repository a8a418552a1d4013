#pragma once

#include "Ranking/LauncherTextRanker.h"
#include "Windows/SavedWindowLayout.h"

struct WindowLayoutMatch {
    SavedWindowLayout layout;
    int score = 0;

    bool operator==(const WindowLayoutMatch&) const = default;
};

// Finds the saved layouts of one document, best first. A changed document needs a new index.
class WindowLayoutSearchIndex {
public:
    explicit WindowLayoutSearchIndex(const WindowLayoutDocument& document);

    // At least 1 and at most 100 matches, whatever the limit.
    QList<WindowLayoutMatch> search(const QString& query, int limit) const;

private:
    struct Entry {
        SavedWindowLayout layout;
        LauncherTextRanker::Candidate candidate;
    };

    QList<Entry> m_entries;
};
