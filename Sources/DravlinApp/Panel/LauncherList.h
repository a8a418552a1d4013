#pragma once

#include "Panel/LauncherRowDelegate.h"
#include "Rows/LauncherAction.h"
#include "Rows/LauncherPictures.h"

#include <QListView>
#include <QTimer>
#include <QVariantAnimation>

// The results, and what a click on one or an entry of its menu asks for. The keyboard stays in the search field.
class LauncherList : public QListView {
    Q_OBJECT

public:
    explicit LauncherList(UnifiedLauncherModel& model);
    ~LauncherList() override;

    int rowsOnPage() const; // with one that stays in sight when the next page comes
    void showMenuOfSelectedRow(); // for the keyboard
    // To a screen reader, as what Return would take. The list never has the keyboard, which would tell it.
    void speakSelection();
    // Where its texts begin. A magnifier shows the middle of what is spoken, and the middle of a whole row is empty.
    QRect visualRect(const QModelIndex& index) const override;
    QModelIndex indexAt(const QPoint& place) const override; // of the whole row

Q_SIGNALS:
    void actionRequested(LauncherAction action, const UnifiedLauncherResult& result);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
    void dataChanged(const QModelIndex& first, const QModelIndex& last, const QList<int>& roles) override;

private:
    class Rows;

    void paintAnew(const QModelIndex& index);
    void showResults();
    std::pair<int, int> rowsInSight() const; // the first and the last, which may be cut off
    void loadPictures();
    void run(const QModelIndex& index);
    QMenu* showMenu(const UnifiedLauncherResult& result, const QPoint& place);
    QModelIndex selectedIndex() const;
    void showSelection();
    void scrollToSelection();
    void showProgress();
    void turnSpinners();

    UnifiedLauncherModel& m_model;
    const std::unique_ptr<Rows> m_rows;
    LauncherPictures m_pictures;
    LauncherRowDelegate m_delegate;
    QString m_query; // whose results were last shown
    int m_selectedRow = -1; // likewise
    bool m_isPainting = false; // whole rows
    QVariantAnimation m_scrolling;
    QTimer m_progressFrames; // while an action runs
};
