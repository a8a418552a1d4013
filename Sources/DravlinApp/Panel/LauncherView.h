#pragma once

#include "Commands/LauncherQueryRouter.h"
#include "Launcher/UnifiedLauncherResult.h"
#include "Look/TextField.h"
#include "Rows/LauncherAction.h"

#include <QTimer>
#include <QWidget>

class LauncherList;
class QLabel;
class QStackedWidget;
class SpokenLabel;
class UnifiedLauncherModel;

// What the launcher panel shows: the search field, the scopes, the results and one line on what became of the last
// action. It follows the model, which must outlive it, and says what the user wants done with a row.
class LauncherView : public QWidget {
    Q_OBJECT

public:
    explicit LauncherView(UnifiedLauncherModel& model);

    // Where the keyboard is while the panel is open. Return in it asks for the selected row's primary action.
    TextField& searchField() const { return *m_searchField; }
    int rowsOnPage() const;

Q_SIGNALS:
    void actionRequested(LauncherAction action, const UnifiedLauncherResult& result);
    void commandRequested(const CommandID& command); // by a button
    void dismissRequested(); // Escape, or the button that does the same

protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QLayout* header();
    QWidget* emptyState();
    QLayout* footer();
    void typeOn(QKeyEvent& event);
    void showQuery();
    void showStatus();
    void showState();

    UnifiedLauncherModel& m_model;
    TextField* m_searchField;
    QStackedWidget* m_results;
    LauncherList* m_list;
    QWidget* m_spinner;
    QWidget* m_emptyState;
    SpokenLabel* m_emptyTitle;
    LauncherQueryScope m_emptyScope = LauncherQueryScope::all; // that it was last said of
    QLabel* m_emptyDescription;
    SpokenLabel* m_status;
    QLabel* m_maker; // while there is no status
    QLabel* m_keys;
    QTimer m_patience; // before a search that hasn't found anything shows that it is still at work
};
