#pragma once

#include "Workspace/LocalNote.h"
#include "Workspace/SettingEntry.h"
#include "Workspace/WorkspaceSearchTexts.h"

struct WorkspaceDocument;

struct NoteMatch {
    LocalNote note;
    int score = 0;

    bool operator==(const NoteMatch&) const = default;
};

struct WorkspaceSettingMatch : SettingEntry {
    int score = 0;

    bool operator==(const WorkspaceSettingMatch&) const = default;
};

// The notes of one document and the settings, ready to be searched at every keystroke. A changed document needs a new
// index.
class WorkspaceSearchIndex {
public:
    explicit WorkspaceSearchIndex(const WorkspaceDocument& document);

    // The best matches, from 1 to 200 of them. An empty query matches everything.
    QList<NoteMatch> notes(const QString& query, int limit) const;
    QList<WorkspaceSettingMatch> settings(const QString& query, int limit,
        LauncherTextRanker::Letters letters = LauncherTextRanker::Letters::inOrder) const;

private:
    template <typename Record>
    struct Entry {
        Record record;
        WorkspaceSearchTexts texts;
    };

    QList<Entry<LocalNote>> m_notes;
    QList<Entry<SettingEntry>> m_settings;
};
