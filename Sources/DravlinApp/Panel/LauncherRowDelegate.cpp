#include "Panel/LauncherRowDelegate.h"

#include "Launcher/UnifiedLauncherModel.h"
#include "Look/Palette.h"
#include "Look/Spinner.h"
#include "Look/Symbols.h"
#include "Rows/LauncherPictures.h"
#include "Rows/LauncherRows.h"

#include <QCache>
#include <QPainter>
#include <QPainterPath>
#include <QStaticText>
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

// No more of a title is measured than a line could hold.
constexpr qsizetype mostInOneLine = 160;

// Shaping a text is the dearest part of a keystroke and of opening the launcher. Much of what is painted was there a
// moment ago, so it is kept as shaped.
class LineFont : public QFont {
public:
    LineFont(const QFont& font, int mostLines) : QFont(font), m_mostLines(mostLines), m_metrics(font) { }

    bool fitsOneLine(const QString& text, int width) const
    {
        return text.size() <= mostInOneLine && (surelyFits(text, width) || this->width(text) <= width);
    }

    // What doesn't fit ends in an ellipsis.
    QList<QStaticText> lines(const QString& text, int width) const
    {
        const std::pair key(text, width);
        if (const auto* const known = m_lines.object(key))
            return *known;
        QList<QStaticText> lines;
        for (QString& line : broken(text, width)) {
            // As part of a file's name, it would begin another line.
            QStaticText& shaped = lines.emplaceBack(line.replace(u'\n', u' ').replace(QChar::LineSeparator, u' '));
            shaped.setTextFormat(Qt::PlainText);
            shaped.prepare({}, *this);
        }
        m_lines.insert(key, new QList(lines));
        return lines;
    }

private:
    QStringList broken(const QString& text, int width) const
    {
        if (m_mostLines == 1 || fitsOneLine(text, width))
            return {elided(text, width)};
        QTextLayout layout(text.left(mostInOneLine), *this);
        QTextOption wrapping;
        wrapping.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere); // addresses and keys are one long word
        layout.setTextOption(wrapping);
        layout.beginLayout();
        QTextLine line = layout.createLine();
        line.setLineWidth(width);
        layout.endLayout();
        const int end = line.textLength();
        const QString rest = text.size() - end > mostInOneLine ? text.mid(end, mostInOneLine) + u'…' : text.mid(end);
        return {text.left(end).trimmed(), elided(rest, width)};
    }

    QString elided(const QString& text, int width) const
    {
        return fitsOneLine(text, width) ? text : m_metrics.elidedText(text, Qt::ElideRight, width);
    }

    // Most texts are so much shorter than their line that the widths of their letters tell. Leaves room for what
    // kerning adds. Some scripts join or stack their letters, and have to be shaped.
    bool surelyFits(const QString& text, int width) const
    {
        double rest = 0.95 * width;
        for (const QChar letter : text) {
            const bool standsAlone = letter < QChar(0x0590) || (letter > QChar(0x200F) && letter < QChar(0x2028));
            if (!standsAlone || rest < 0)
                return false;
            auto known = m_letterWidths.constFind(letter);
            if (known == m_letterWidths.cend())
                known = m_letterWidths.insert(letter, m_metrics.horizontalAdvance(letter));
            rest -= *known;
        }
        return rest >= 0;
    }

    int width(const QString& text) const
    {
        if (const int* const known = m_widths.object(text))
            return *known;
        const int width = m_metrics.horizontalAdvance(text);
        m_widths.insert(text, new int(width));
        return width;
    }

    const int m_mostLines;
    const QFontMetrics m_metrics;
    mutable QHash<QChar, int> m_letterWidths;
    mutable QCache<QString, int> m_widths{500}; // of the longest list
    mutable QCache<std::pair<QString, int>, QList<QStaticText>> m_lines{50}; // of some rows more than are in sight
};

const LineFont& titleFont(bool isSelected)
{
    static const LineFont fonts[] = {{fontOfSize(14, QFont::Medium), 2}, {fontOfSize(14, QFont::DemiBold), 2}};
    return fonts[isSelected];
}
const LineFont& detailFont()
{
    static const LineFont font(fontOfSize(12), 1);
    return font;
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

    void selection(const QRect& row)
    {
        m_painter.setPen(Qt::NoPen);
        m_painter.setBrush(m_palette.brush(ColorRole::selection));
        m_painter.drawRoundedRect(row, selectionRadius, selectionRadius);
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
        return this->text(place, font.lines(text, place.width()).first(), font, color, alignment);
    }

    int text(const QRect& place, const QStaticText& text, const QFont& font, const QColor& color,
        Qt::Alignment alignment = Qt::AlignLeft)
    {
        const QSizeF size = text.size();
        const double left = alignment == Qt::AlignRight ? place.left() + place.width() - size.width() : place.left();
        const double top = place.top() + std::round((place.height() - size.height()) / 2);
        m_painter.setFont(font);
        m_painter.setPen(color);
        m_painter.drawStaticText(QPointF(left, top), text);
        return int(std::ceil(size.width()));
    }

private:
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
    const QColor strong = option.palette.color(QPalette::Active, QPalette::Text);
    const QColor second = option.palette.color(QPalette::PlaceholderText);

    if (index.row() >= m_model.results().size()) {
        const QString label = index.data().toString();
        const int width = symbolSide + badgeSpacing + QFontMetrics(detailFont()).horizontalAdvance(label);
        QRect place(0, 0, width, loadMoreHeight);
        place.moveCenter(option.rect.center());
        draw.symbol(
            u"chevron.down.circle"_s, {place.topLeft(), QSize(symbolSide, loadMoreHeight)}, smallSymbolSide, second);
        draw.text(place.adjusted(symbolSide + badgeSpacing, 0, 1, 0), label, detailFont(), second);
        return;
    }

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
        draw.symbol(row.symbol, frame, symbolSide, isSelected ? option.palette.color(QPalette::Highlight) : second);
    else
        draw.picture(frame, picture, result.as<StoredClipboardItem>());
    rest.setLeft(frame.right() + 1 + spacing);

    const QRect action(rest.right() + 1 - smallSymbolSide, rest.top(), smallSymbolSide, rest.height());
    if (m_model.processingResultID() == id) {
        Spinner::paint(*painter,
            QRect(action.left(), rest.center().y() - smallSymbolSide / 2 + 1, smallSymbolSide, smallSymbolSide),
            second);
    } else {
        draw.symbol(row.actionSymbol, action, smallSymbolSide, second);
        if (m_model.workspacePreferences().showResultTypeBadges)
            draw.text(rest.adjusted(0, 0, -smallSymbolSide - spacing, 0), row.kind, kindFont(), second, Qt::AlignRight);
    }

    const LineFont& font = titleFont(isSelected);
    const int titleHeight = QFontMetrics(font).height();
    const int detailHeight = QFontMetrics(detailFont()).height();
    rest.setWidth(titleWidth(option.rect.width()));
    const QList<QStaticText> lines = font.lines(row.title, rest.width());
    const bool hasDetail = !row.badges.isEmpty() || !row.subtitle.isEmpty();
    const int height = int(lines.size()) * titleHeight + (hasDetail ? lineSpacing + detailHeight : 0);
    QRect line(rest.left(), rest.top() + (rest.height() - height) / 2, rest.width(), titleHeight);
    for (const QStaticText& part : lines) {
        draw.text(line, part, font, strong);
        line.translate(0, titleHeight);
    }

    line.translate(0, lineSpacing);
    line.setHeight(detailHeight);
    for (const LauncherBadge& badge : row.badges) {
        if (badge.symbol.isEmpty()) {
            line.setLeft(line.left() + draw.text(line, badge.text, detailFont(), second) + 2 * badgeSpacing);
        } else {
            draw.symbol(badge.symbol, {line.topLeft(), QSize(smallSymbolSide, detailHeight)}, smallSymbolSide, second);
            line.setLeft(line.left() + smallSymbolSide + badgeSpacing);
        }
    }
    draw.text(line, row.subtitle, detailFont(), second);
}
