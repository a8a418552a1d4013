#pragma once

#include "Background/Background.h"
#include "Launcher/LauncherSource.h"
#include "Launcher/Occasion.h"
#include "Launcher/ResultSelection.h"

#include <QObject>
#include <QSet>
#include <QTimer>

#include <map>
#include <span>

struct WorkspacePreferences;
enum class LauncherQueryScope;

// What the launcher finds for the text in its field, which row is selected, and what became of the last action. It
// searches in the background and publishes the list again and again while answers come in. Main thread alone.
class UnifiedLauncherModel : public QObject {
    Q_OBJECT

public:
    UnifiedLauncherModel(const LauncherServices& services, std::span<const LauncherSource> sources);
    ~UnifiedLauncherModel() override;

    const LauncherServices& services() const { return m_services; }
    // With one that could not be opened before. The next search uses it.
    void setServices(const LauncherServices& services) { m_services = services; }

    // The stored ones from the start. The windows follow a change at once, the rows with the next search.
    // PreferenceChanges.h also stores it.
    const WorkspacePreferences& workspacePreferences() const { return *m_preferences; }
    void setWorkspacePreferences(const WorkspacePreferences& preferences);

    const QString& query() const { return m_query; }
    void type(const QString& query); // searches when the typing pauses
    void setScopePrefix(const QString& prefix); // "file: "
    // For a late answer: takes the user there if they are still at the text from which they asked. Answers whether they
    // are. Else the rows are brought up to date, and no more.
    bool leadTo(const QString& prefix, const Occasion& asked);
    LauncherQueryScope scope() const;
    // Each time before the launcher is shown, with the application that the user comes from.
    void resetForPresentation(const std::optional<QString>& targetBundleIdentifier = std::nullopt);
    void setSeen(bool isSeen); // as the launcher opens and closes
    bool isSeen() const { return m_isSeen; }
    Occasion occasion() const { return {m_occasion.get_token(), m_query}; }
    void setTargetBundleIdentifier(const QString& identifier) { m_targetBundleIdentifier = identifier; } // known late
    void refresh(); // after something changed that the list shows
    // After a change that isn't the user's doing in the launcher: the status and a selection of theirs stay.
    void askAgain(LauncherSource source);
    void loadMore();
    const QList<UnifiedLauncherResult>& results() const { return *m_results; }
    bool isLoading() const { return m_isLoading; }
    bool canLoadMore() const { return m_canLoadMore; }
    std::optional<QString> notice() const; // of a source that has no rows, or not all

    // One sentence on the last action. Every search clears it, and so does opening the launcher. Actions have
    // an Errand for it.
    const std::optional<QString>& statusMessage() const { return m_statusMessage; }
    void setStatusMessage(const std::optional<QString>& message);
    // The same for users who may be typing, or elsewhere. It outlasts what they type until they have paused for two
    // seconds, and comes back when they open the launcher. Whoever closes the launcher where they asked has seen it.
    void leaveWord(const Occasion& asked, const QString& message);
    void takeBackWord(const QString& message); // it has reached them elsewhere
    // Lists rows that no source gave, until the text changes. False where the user has gone on to something else.
    bool present(const Occasion& asked, const QList<UnifiedLauncherResult>& results, const QString& message);

    // The row that is on its way to the clipboard. There is one at a time.
    const std::optional<QString>& processingResultID() const { return m_processingResultID; }
    void setProcessingResultID(const std::optional<QString>& resultID);
    // Rows that another application is starting for. One that never does holds up no other.
    bool beginOpening(const QString& resultID); // false where it has begun before
    void endOpening(const QString& resultID);
    bool isAtWork() const { return m_processingResultID || !m_openingResultIDs.isEmpty(); }
    bool isAtWork(const QString& resultID) const
    {
        return m_processingResultID == resultID || m_openingResultIDs.contains(resultID);
    }

    const std::optional<QString>& selectedResultID() const { return m_selection.resultID; }
    // The first row where none is selected; null in an empty list.
    const UnifiedLauncherResult* selectedResult() const { return m_selection.result(*m_results); }
    void select(const QString& resultID); // as the user picked it; the top row where it isn't listed
    // For the keys that move the selection or act on the selected row. Right after typing, the list still belongs to
    // the text before; then these wait for the present text's results. Typing on calls them off.
    void moveSelection(int offset);
    void withSelectedResult(const std::function<void(const UnifiedLauncherResult&)>& act);

Q_SIGNALS:
    void queryChanged(); // by the model; not by type()
    void resultsChanged(); // also canLoadMore
    void selectionChanged();
    void stateChanged(); // isLoading, statusMessage, isAtWork
    void preferencesChanged();
    void searchFoldersChanged(); // SearchFolders.h tells it
    // An errand asks the launcher to open anew, to make way, to lead the user back to where they were, or to take the
    // keyboard again as it is.
    void showRequested();
    void hideRequested();
    void returnRequested();
    void keyboardRequested();

private:
    bool isStillAt(const Occasion& asked) const { return !asked.isOver() && asked.query == m_query; }
    void endOccasion();
    void showStatus(const std::optional<QString>& message);
    void showUnread();
    void setQuery(const QString& query);
    void stopSearch();
    void search();
    void ask(std::size_t source);
    void run(std::size_t source);
    void take(std::size_t source, std::future<SourceAnswer> answer);
    void publish();
    void awaitResults();
    void runHeldKeys();
    void forgetHeldKeys();

    LauncherServices m_services;
    const std::vector<LauncherSource> m_sources;

    // Behind pointers, since their types grow with each preference and each kind of row: most of the program includes
    // this file, and would be compiled anew.
    const std::unique_ptr<WorkspacePreferences> m_preferences;
    std::unique_ptr<const LauncherSearch> m_search; // none while the next one waits for the typing to pause
    // All to the present query. A refresh replaces them one by one, so that no row goes before its source has answered.
    const std::unique_ptr<std::map<std::size_t, SourceAnswer>> m_answers;
    const std::unique_ptr<QList<UnifiedLauncherResult>> m_results;

    std::optional<QString> m_targetBundleIdentifier;
    QString m_query;
    std::stop_source m_occasion;
    int m_page = 0; // how often more was asked for
    int m_listedPage = 0;
    QTimer m_typingPause;
    std::map<std::size_t, SourceQuery> m_awaited; // the queries whose answers the search waits for
    struct Run {
        std::stop_source stop; // ends the query, and not the word that it has ended
        Background::Task task;
    };
    std::map<std::size_t, Run> m_runs; // one at a time for each source, which may still be at a former query
    bool m_isComplete = false; // each source has answered at least once
    QTimer m_publishing; // gathers what comes within one frame, or the list would flicker
    int m_heldSteps = 0; // down, before the held action
    std::function<void(const UnifiedLauncherResult&)> m_heldAction;
    QTimer m_patience; // of both with slow sources

    bool m_listsQuery = false; // else the results still belong to the text before
    ResultSelection m_selection;
    bool m_isLoading = false;
    bool m_canLoadMore = false;
    bool m_isSeen = false;
    std::optional<QString> m_statusMessage;
    struct Word {
        Occasion asked;
        QString message;
    };
    std::optional<Word> m_unread;
    QTimer m_unreadStands; // until it can have been read
    std::optional<QString> m_processingResultID;
    QSet<QString> m_openingResultIDs;
};
