#pragma once

#include "Ranking/LauncherTextRanker.h"

struct WorkspaceQuery {
    using Letters = LauncherTextRanker::Letters;
    explicit WorkspaceQuery(const QString& typed, Letters foundBy = Letters::inOrder);

    QString text; // normalized for ranking
    QStringList words;
    Letters letters;
};

// What a note or setting is found by, ready to be searched at every keystroke.
class WorkspaceSearchTexts {
public:
    // A note is found by the words of its body too, a setting by those of its subtitle.
    static WorkspaceSearchTexts ofNote(const QString& title, const QString& body, const QStringList& tags);
    static WorkspaceSearchTexts ofSetting(
        const QString& title, const QString& subtitle, const QStringList& aliases, const QStringList& keywords);

    std::optional<int> score(const WorkspaceQuery& query) const;

private:
    WorkspaceSearchTexts(
        const LauncherTextRanker::Candidate& candidate, const QString& body, const QStringList& others);

    LauncherTextRanker::Candidate m_candidate;
    QString m_everything; // begins with the body
    qsizetype m_bodySize;
};
