#pragma once

#include <QStyledItemDelegate>

class UnifiedLauncherModel;

// Draws the rows of the launcher: the result in the line of the same number, and behind the last one "Load More".
class LauncherRowDelegate : public QStyledItemDelegate {
public:
    explicit LauncherRowDelegate(UnifiedLauncherModel& model) : m_model(model) { }

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;

private:
    UnifiedLauncherModel& m_model;
};
