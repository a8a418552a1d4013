#include "Panel/LauncherRowDelegate.h"

#include "Launcher/UnifiedLauncherModel.h"
#include "Look/Spinner.h"
#include "Look/Style/Painting.h"
#include "Look/Style/Palette.h"
#include "Look/Style/Symbols.h"
#include "Rows/LauncherPictures.h"
#include "Rows/LauncherRows.h"

#include <QPainter>
#include <QPainterPath>
#include <QTextLayout>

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

// Measuring a text means shaping it, which is the dearest part of a keystroke. Most texts are so much shorter than
// their line that the widths of their letters tell.
class LineFont : public QFont {
public:
    explicit LineFont(const QFont& font) : QFont(font), m_metrics(font) { }

    bool fits(const QString& text, int width) const
    {
        return surelyFits(text, width) || m_metrics.horizontalAdvance(text) <= width;
    }
    QString elided(const QString& text, int width) const
    {
        return surelyFits(text, width) ? text : m_metrics.elidedText(text, Qt::ElideRight, width);
    }

private:
    // Leaves room for what kerning adds. Some scripts join or stack their letters, and have to be shaped.
    bool surelyFits(const QString& text, int width) const
    {
        double rest = 0.95 * width;
        for (const QChar letter : text) {
            const bool standsAlone = letter < QChar(0x0590) || (letter > QChar(0x200F) && letter < QChar(0x2028));
            if (!standsAlone || rest < 0)
                return false;
            auto known = m_widths.constFind(letter);
            if (known == m_widths.cend())
                known = m_widths.insert(letter, m_metrics.horizontalAdvance(letter));
            rest -= *known;
        }
        return rest >= 0;
    }

    const QFontMetrics m_metrics;
    mutable QHash<QChar, int> m_widths;
};

const LineFont& titleFont(bool isSelected)
{
    static const LineFont fonts[] = {
        LineFont(fontOfSize(14, QFont::Medium)), LineFont(fontOfSize(14, QFont::DemiBold))};
    return fonts[isSelected];
}
const LineFont& detailFont()
{
    static const LineFont font(fontOfSize(12));
    return font;
}
const QFont& kindFont()
{
    static const QFont font = fontOfSize(11);
    return font;
}

// What stands at the end of each row is as wide as the widest kind, so that texts break at one place.
int titleWidth(int rowWidth)
{
    static const int kindWidth = QFontMetrics(kindFont()).horizontalAdvance(u"Clipboard"_s);
    return rowWidth - spacing - pictureSide - spacing - spacing - kindWidth - spacing - smallSymbolSide - spacing;
}

// No more of a title is measured than a line could hold.
constexpr qsizetype mostInOneLine = 160;

bool fitsOneLine(const QString& title, const LineFont& font, int width)
{
    return title.size() <= mostInOneLine && font.fits(title, width);
}

// One line or two; what doesn't fit ends in an ellipsis.
QStringList titleLines(const QString& title, const LineFont& font, int width)
{
    if (fitsOneLine(title, font, width))
        return {title};
    QTextLayout layout(title.left(mostInOneLine), font);
    QTextOption wrapping;
    wrapping.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere); // addresses and keys are one long word
    layout.setTextOption(wrapping);
    layout.beginLayout();
    QTextLine line = layout.createLine();
    line.setLineWidth(width);
    layout.endLayout();
    const int end = line.textLength();
    const QString rest = title.size() - end > mostInOneLine ? title.mid(end, mostInOneLine) + u'…' : title.mid(end);
    return {title.left(end).trimmed(), font.elided(rest, width)};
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
        Painting::plate(m_painter, row, selectionRadius, m_palette.color(ColorRole::selection));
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

    void text(const QRect& place, const QString& text, const QFont& font, const QColor& color,
        Qt::Alignment alignment = Qt::AlignLeft)
    {
        m_painter.setFont(font);
        m_painter.setPen(color);
        // Else the full stop of an Arabic sentence would stand at its beginning.
        m_painter.setLayoutDirection(text.isRightToLeft() ? Qt::RightToLeft : Qt::LeftToRight);
        m_painter.drawText(place, int(alignment | Qt::AlignAbsolute | Qt::AlignVCenter) | Qt::TextSingleLine, text);
    }

    // The title, and below it the badges and the subtitle, halfway down the place.
    void texts(const QRect& place, const LauncherRow& row, bool isSelected)
    {
        const LineFont& font = titleFont(isSelected);
        const int titleHeight = QFontMetrics(font).height();
        const int detailHeight = QFontMetrics(detailFont()).height();
        const QStringList lines = titleLines(row.title, font, place.width());
        const bool hasDetail = !row.badges.isEmpty() || !row.subtitle.isEmpty();
        const int height = int(lines.size()) * titleHeight + (hasDetail ? lineSpacing + detailHeight : 0);
        QRect line(place.left(), place.top() + (place.height() - height) / 2, place.width(), titleHeight);
        for (const QString& part : lines) {
            text(line, part, font, m_palette.color(QPalette::Active, ColorRole::text));
            line.translate(0, titleHeight);
        }
        line.translate(0, lineSpacing);
        line.setHeight(detailHeight);
        for (const LauncherBadge& badge : row.badges)
            line.setLeft(line.left() + drawnWidth(badge, line));
        text(line, detailFont().elided(row.subtitle, line.width()), detailFont(), second());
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
    // Draws it at the beginning of the line, and gives how much of that it took.
    int drawnWidth(const LauncherBadge& badge, const QRect& line)
    {
        if (badge.symbol.isEmpty()) {
            text(line, badge.text, detailFont(), second());
            return QFontMetrics(detailFont()).horizontalAdvance(badge.text) + 2 * badgeSpacing;
        }
        symbol(badge.symbol, {line.topLeft(), QSize(smallSymbolSide, line.height())}, smallSymbolSide, second());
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
    const int lines = fitsOneLine(index.data().toString(), font, titleWidth(width)) ? 1 : 2;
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
    if (m_model.processingResultID() == id) {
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
