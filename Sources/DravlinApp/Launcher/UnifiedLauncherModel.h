#pragma once

#include "Desktop/ApplicationWindows.h"
#include "FileSearch/FileUsageStore.h"
#include "Launcher/LauncherPictures.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/ResultSelection.h"
#include "Launcher/SourceQueries.h"
#include "Search/ApplicationUsageStore.h"

// What the launcher finds for the text in its field, which row is selected, and what became of the last action. It
// searches in the background and publishes the list again and again while answers come in. Main thread alone.
class UnifiedLauncherModel : public QObject {
    Q_OBJECT

public:
    // Without a storage the clipboard history is unavailable and everything else works.
    UnifiedLauncherModel(std::shared_ptr<ClipboardStorage> storage, const QList<CommandDescriptor>& commands,
        const WorkspacePreferences& preferences = {});

    const QString& query() const { return m_query; }
    void type(const QString& query); // searches when the typing pauses
    void setScopePrefix(const QString& prefix); // "file: "
    bool isFileScope() const;
    void resetForPresentation(); // each time before the launcher is shown
    void refresh(); // after something changed that the list shows
    void loadMore();

    const QList<UnifiedLauncherResult>& results() const { return m_results; }
    bool isLoading() const { return m_isLoading; }
    bool canLoadMore() const { return m_canLoadMore; }
    const WorkspacePreferences& workspacePreferences() const { return m_preferences; }

    // One sentence on the last action. Every search clears it, so refresh first.
    const std::optional<QString>& statusMessage() const { return m_statusMessage; }
    void setStatusMessage(const std::optional<QString>& message);

    const std::optional<QString>& selectedResultID() const { return m_selection.resultID; }
    // The first row where none is selected; null in an empty list.
    const UnifiedLauncherResult* selectedResult() const { return m_selection.result(m_results); }
    void select(const QString& resultID); // as the user picked it
    void moveSelection(int offset);
    // For Return and other keys that act on the selected row. Right after typing, the list still belongs to the text
    // before; then this waits for the present text's results. Typing on calls it off.
    void withSelectedResult(const std::function<void(const UnifiedLauncherResult&)>& act);
    void callOffHeldAction() { m_heldAction = nullptr; } // when the launcher closes

    // The application's or file's icon or the copied image's thumbnail; null as long as there is none.
    QPixmap picture(const UnifiedLauncherResult& result) const { return m_pictures.picture(result); }
    ApplicationUsageStore& applicationUsage() { return m_applicationUsage; }
    FileUsageStore& fileUsage() { return m_fileUsage; }

    // What became of a clipboard item that was to go back: the launcher closes after the first two alone, and after the
    // second one gives the focus back.
    enum class ActionOutcome { pasted, copied, accessibilityRequired, pasteIncomplete, failed };
    using Answer = std::function<void(ActionOutcome)>;
    // Without a target the active window gets it.
    void pasteClipboard(
        const StoredClipboardItem& item, const std::optional<ApplicationWindow>& target, const Answer& answer);
    void pasteClipboardAsPlainText(
        const StoredClipboardItem& item, const std::optional<ApplicationWindow>& target, const Answer& answer);
    void copyClipboard(const StoredClipboardItem& item, const Answer& answer);
    const std::optional<QString>& processingResultID() const { return m_processingResultID; } // one at a time

    void togglePinned(const StoredClipboardItem& item);
    void toggleFavorite(const StoredClipboardItem& item);

    // Deletes at once, or keeps the item as pending until the user has confirmed or cancelled it.
    void requestDelete(const StoredClipboardItem& item);
    void confirmDelete();
    void cancelDelete();
    const std::optional<StoredClipboardItem>& pendingDeletionItem() const { return m_pendingDeletionItem; }

    void addFileSearchRoots(const QStringList& folders);
    void refreshFileIndex();

Q_SIGNALS:
    void queryChanged(); // by the model; not by type()
    void resultsChanged(); // also canLoadMore
    void selectionChanged();
    void stateChanged(); // isLoading, statusMessage, processingResultID
    void picturesChanged();
    void pendingDeletionChanged();

private:
    void setQuery(const QString& query);
    void stopSearch();
    void search();
    void take(ResultSource source, std::future<SourceAnswer> answer);
    void publish();
    void runHeldAction();

    struct CopyBackAction;
    void copyBack(const CopyBackAction& action, const StoredClipboardItem& item,
        const std::optional<ApplicationWindow>& target, const Answer& answer);
    void changeHistory(
        const std::function<bool(ClipboardStorage&)>& change, const QString& success, const QString& failure);
    void deleteItem(const StoredClipboardItem& item);

    const WorkspacePreferences m_preferences;
    const SearchedSources m_sources;
    ApplicationUsageStore m_applicationUsage;
    FileUsageStore m_fileUsage;
    LauncherPictures m_pictures;

    QString m_query;
    int m_page = 0; // how often more was asked for
    QTimer m_typingPause;
    std::optional<LauncherSearch> m_search;
    std::vector<Background::Task> m_tasks;
    std::size_t m_awaitedAnswers = 0;
    // All to the present query. A refresh replaces them one by one, so that no row goes before its source has answered.
    SourceAnswers m_answers;
    bool m_isComplete = false; // each source has answered at least once
    QTimer m_publishing; // gathers what comes within one frame, or the list would flicker
    std::function<void(const UnifiedLauncherResult&)> m_heldAction;
    QTimer m_patience; // of the held action with slow sources

    QList<UnifiedLauncherResult> m_results;
    ResultSelection m_selection;
    bool m_isLoading = false;
    bool m_canLoadMore = false;
    std::optional<QString> m_statusMessage;
    std::optional<QString> m_processingResultID;
    std::optional<StoredClipboardItem> m_pendingDeletionItem;
};
