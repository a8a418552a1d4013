#include "Panel/LauncherRowDelegate.h"

#include "Launcher/UnifiedLauncherModel.h"
#include "Look/Spinner.h"
#include "Look/Style/Painting.h"
#include "Look/Style/Palette.h"
#include "Look/Style/Symbols.h"
#include "Panel/LineFont.h"
#include "Rows/LauncherPictures.h"
#include "Rows/LauncherRows.h"
#include "Workspace/WorkspacePreferences.h"

#include <QPainter>
#include <QPainterPath>

using namespace Qt::StringLiterals;

namespace {

constexpr int spacing = 12;
constexpr int pictureSide = 34;
constexpr int symbolSide = 22;
constexpr int smallSymbolSide = 16;
constexpr int lineSpacing = 4;
constexpr int badgeSpacing = 4;
constexpr int selectionRadius = 8;
constexpr int thumbnailRadius = 6;
constexpr int loadMoreHeight = 32;

int verticalPadding(LauncherResultDensity density) { return density == LauncherResultDensity::compact ? 3 : 6; }

const LineFont& titleFont(bool isSelected, bool isPath = false)
{
    static const QFont usual = fontOfSize(14, QFont::Medium), selected = fontOfSize(14, QFont::DemiBold);
    static const LineFont fonts[] = {{usual, 2}, {selected, 2}};
    static const LineFont pathFonts[] = {{usual, 2, Qt::ElideMiddle}, {selected, 2, Qt::ElideMiddle}};
    return (isPath ? pathFonts : fonts)[isSelected];
}
const LineFont& detailFont(bool isPath = false)
{
    static const LineFont font(fontOfSize(12), 1), pathFont(fontOfSize(12), 1, Qt::ElideMiddle);
    return isPath ? pathFont : font;
}
const LineFont& kindFont()
{
    static const LineFont font(fontOfSize(11), 1);
    return font;
}

// What stands at the end of each row is as wide as the widest kind, so that texts break at one place.
int titleWidth(int rowWidth)
{
    static const int kindWidth = QFontMetrics(kindFont()).horizontalAdvance(u"Clipboard"_s);
    return rowWidth - spacing - pictureSide - spacing - spacing - kindWidth - spacing - smallSymbolSide - spacing;
}

class RowPainter {
public:
    RowPainter(QPainter& painter, const QStyleOptionViewItem& option)
        : m_painter(painter), m_palette(option.palette), m_pixelRatio(painter.device()->devicePixelRatioF())
    {
    }

    QColor second() const { return m_palette.color(ColorRole::secondText); }

    void selection(const QRect& row)
    {
        Painting::plate(m_painter, row, selectionRadius, m_palette.color(ColorRole::selection),
            m_palette.color(ColorRole::selectionEdge));
    }

    void picture(const QRect& frame, const QPixmap& picture, bool isThumbnail)
    {
        QSizeF size = picture.deviceIndependentSize();
        if (isThumbnail)
            size.scale(frame.size(), Qt::KeepAspectRatioByExpanding);
        else if (size.width() > frame.width() || size.height() > frame.height())
            size.scale(frame.size(), Qt::KeepAspectRatio);
        QRectF place(QPointF(), size);
        place.moveCenter(QRectF(frame).center());
        m_painter.save();
        if (isThumbnail) {
            QPainterPath rounded;
            rounded.addRoundedRect(frame, thumbnailRadius, thumbnailRadius);
            m_painter.setClipPath(rounded);
        }
        m_painter.drawPixmap(place, picture, picture.rect());
        m_painter.restore();
    }

    void symbol(const QString& name, QRect place, int side, const QColor& color)
    {
        const QPoint center = place.center() + QPoint(1, 1);
        m_painter.drawPixmap(center - QPoint(side, side) / 2, Symbols::pixmap(name, side, color, m_pixelRatio));
    }

    // Gives its width.
    int text(const QRect& place, const QString& text, const LineFont& font, const QColor& color,
        Qt::Alignment alignment = Qt::AlignLeft)
    {
        return line(place, font.lines(text, place.width()).first(), font, color, alignment);
    }

    // The title, and below it the badges and the subtitle, halfway down the place.
    void texts(const QRect& place, const LauncherRow& row, bool isSelected)
    {
        const LineFont& font = titleFont(isSelected, row.isPath);
        const int titleHeight = QFontMetrics(font).height();
        const int detailHeight = QFontMetrics(detailFont()).height();
        const QList<QStaticText> lines = font.lines(row.title, place.width());
        const bool hasDetail = !row.badges.isEmpty() || !row.subtitle.isEmpty();
        const int height = int(lines.size()) * titleHeight + (hasDetail ? lineSpacing + detailHeight : 0);
        QRect rest(place.left(), place.top() + (place.height() - height) / 2, place.width(), titleHeight);
        for (const QStaticText& part : lines) {
            line(rest, part, font, m_palette.color(QPalette::Active, ColorRole::text));
            rest.translate(0, titleHeight);
        }
        rest.translate(0, lineSpacing);
        rest.setHeight(detailHeight);
        for (const LauncherBadge& badge : row.badges)
            rest.setLeft(rest.left() + drawnWidth(badge, rest));
        text(rest, row.subtitle, detailFont(row.isPath), second());
    }

    void loadMore(const QRect& row, const QString& label)
    {
        const int width = symbolSide + badgeSpacing + QFontMetrics(detailFont()).horizontalAdvance(label);
        QRect place(0, 0, width, loadMoreHeight);
        place.moveCenter(row.center());
        symbol(
            u"chevron.down.circle"_s, {place.topLeft(), QSize(symbolSide, loadMoreHeight)}, smallSymbolSide, second());
        text(place.adjusted(symbolSide + badgeSpacing, 0, 1, 0), label, detailFont(), second());
    }

private:
    int line(const QRect& place, const QStaticText& text, const QFont& font, const QColor& color,
        Qt::Alignment alignment = Qt::AlignLeft)
    {
        const QSizeF size = text.size();
        const double left = alignment == Qt::AlignRight ? place.left() + place.width() - size.width() : place.left();
        m_painter.setFont(font);
        m_painter.setPen(color);
        m_painter.drawStaticText(QPointF(left, place.top() + std::round((place.height() - size.height()) / 2)), text);
        return int(std::ceil(size.width()));
    }

    // Draws it at the beginning of the place, and gives how much of that it took.
    int drawnWidth(const LauncherBadge& badge, const QRect& place)
    {
        if (badge.symbol.isEmpty())
            return text(place, badge.text, detailFont(), second()) + 2 * badgeSpacing;
        symbol(badge.symbol, {place.topLeft(), QSize(smallSymbolSide, place.height())}, smallSymbolSide, second());
        return smallSymbolSide + badgeSpacing;
    }

    QPainter& m_painter;
    const QPalette& m_palette;
    const double m_pixelRatio;
};

}

QSize LauncherRowDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const
{
    const int width = option.rect.width();
    if (index.row() >= m_model.results().size())
        return {width, loadMoreHeight};
    // As if selected, or a long title would break anew and move the rows below.
    const LineFont& font = titleFont(true);
    const int lines = font.fitsOneLine(index.data().toString(), titleWidth(width)) ? 1 : 2;
    return {width,
        lines * QFontMetrics(font).height() + lineSpacing + QFontMetrics(detailFont()).height()
            + 2 * verticalPadding(m_model.workspacePreferences().resultDensity)};
}

void LauncherRowDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const
{
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    RowPainter draw(*painter, option);
    if (index.row() >= m_model.results().size())
        return draw.loadMore(option.rect, index.data().toString());

    const UnifiedLauncherResult& result = m_model.results().at(index.row());
    const LauncherRow row = launcherRow(result, launcherMarks(result, m_model.services()), currentDate());
    const QString id = result.id();
    const bool isSelected = m_model.selectedResultID() == id;
    if (isSelected)
        draw.selection(option.rect);

    QRect rest = option.rect.adjusted(spacing, 0, -spacing, 0);
    const QRect frame(rest.left(), rest.center().y() - pictureSide / 2 + 1, pictureSide, pictureSide);
    const QPixmap picture = m_pictures.picture(result);
    if (picture.isNull())
        draw.symbol(
            row.symbol, frame, symbolSide, isSelected ? option.palette.color(ColorRole::accent) : draw.second());
    else
        draw.picture(frame, picture, result.as<StoredClipboardItem>());
    rest.setLeft(frame.right() + 1 + spacing);

    const QRect action(rest.right() + 1 - smallSymbolSide, rest.top(), smallSymbolSide, rest.height());
    if (m_model.isAtWork(id)) {
        Spinner::paint(*painter,
            QRect(action.left(), rest.center().y() - smallSymbolSide / 2 + 1, smallSymbolSide, smallSymbolSide),
            draw.second());
    } else {
        draw.symbol(row.actionSymbol, action, smallSymbolSide, draw.second());
        if (m_model.workspacePreferences().showResultTypeBadges)
            draw.text(rest.adjusted(0, 0, -smallSymbolSide - spacing, 0), row.kind, kindFont(), draw.second(),
                Qt::AlignRight);
    }

    rest.setWidth(titleWidth(option.rect.width()));
    draw.texts(rest, row, isSelected);
}
