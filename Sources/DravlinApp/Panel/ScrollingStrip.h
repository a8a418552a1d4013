#pragma once

#include <QScrollArea>

// One line of things that may be wider than its room. An arrow at either end shows that there is more, and leads there.
class ScrollingStrip : public QScrollArea {
public:
    explicit ScrollingStrip(QWidget* content);

protected:
    void resizeEvent(QResizeEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    QWidget* addArrow(Qt::Edge end);
    void showArrows();

    QWidget* const m_back;
    QWidget* const m_forth;
};
