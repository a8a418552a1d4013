#include "Look/BreakingRow.h"

#include "Look/Windows.h"

#include <QWidget>

QSize BreakingRow::minimumSize() const
{
    const QSize whole = QHBoxLayout::minimumSize();
    const QWidget* const holder = parentWidget();
    const int room = holder ? roomFor(*holder->window()).width() - 2 * m_windowMargin : whole.width();
    return {std::min(whole.width(), room), whole.height()};
}

int BreakingRow::heightForWidth(int width) const
{
    return isBrokenAt(width) ? heightOfLines({0, 0, width, 0}, Pass::measuring) : QHBoxLayout::heightForWidth(width);
}

int BreakingRow::minimumHeightForWidth(int width) const
{
    return isBrokenAt(width) ? heightForWidth(width) : QHBoxLayout::minimumHeightForWidth(width);
}

void BreakingRow::setGeometry(const QRect& place)
{
    if (!isBrokenAt(place.width()))
        return QHBoxLayout::setGeometry(place);
    QLayout::setGeometry(place);
    heightOfLines(place, Pass::placing);
}

int BreakingRow::heightOfLines(const QRect& place, Pass pass) const
{
    QPoint next = place.topLeft();
    int lineHeight = 0;
    bool isGroupOver = false;
    for (int index = 0; index < count(); ++index) {
        QLayoutItem& item = *itemAt(index);
        if (item.spacerItem())
            isGroupOver = index > 0;
        if (item.isEmpty())
            continue;
        const QSize size = item.minimumSize().expandedTo({0, item.sizeHint().height()});
        const bool fits = next.x() + size.width() <= place.left() + place.width();
        if (next.x() > place.left() && (isGroupOver || !fits)) {
            next = {place.left(), next.y() + lineHeight + spacing()};
            lineHeight = 0;
            isGroupOver = false;
        }
        if (pass == Pass::placing)
            item.setGeometry({next, size});
        next.rx() += size.width() + spacing();
        lineHeight = std::max(lineHeight, size.height());
    }
    return next.y() + lineHeight - place.top();
}
