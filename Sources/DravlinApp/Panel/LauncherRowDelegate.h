#pragma once

#include <QStyledItemDelegate>

class LauncherPictures;
class UnifiedLauncherModel;

// Draws the rows of the launcher: the result in the line of the same number, and behind the last one "Load More".
class LauncherRowDelegate : public QStyledItemDelegate {
public:
    LauncherRowDelegate(const UnifiedLauncherModel& model, const LauncherPictures& pictures)
        : m_model(model), m_pictures(pictures)
    {
    }

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;

private:
    const UnifiedLauncherModel& m_model;
    const LauncherPictures& m_pictures;
};
