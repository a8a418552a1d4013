#pragma once

#include <QHBoxLayout>

// A row of controls in a window. Where the display is narrower than the whole row, each of its groups begins a line,
// and what doesn't fit into that goes on below.
class BreakingRow : public QHBoxLayout {
public:
    explicit BreakingRow(int windowMargin) : m_windowMargin(windowMargin) { }

    QSize minimumSize() const override;
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override;
    int minimumHeightForWidth(int width) const override;
    void setGeometry(const QRect& place) override;

private:
    enum class Pass { measuring, placing };

    bool isBrokenAt(int width) const { return width < QHBoxLayout::minimumSize().width(); }
    int heightOfLines(const QRect& place, Pass pass) const;

    const int m_windowMargin;
};
