#include "Look/Label.h"

#include "Look/Style/Palette.h"

#include <QPainter>
#include <QStyle>
#include <QTextLayout>
#include <QtMath>

using namespace Qt::StringLiterals;

namespace {

struct Lettering {
    int size;
    QFont::Weight weight;
    QPalette::ColorRole color;
};

// By Label::Kind.
constexpr Lettering letterings[] = {
    {20, QFont::DemiBold, ColorRole::text},
    {15, QFont::DemiBold, ColorRole::text},
    {13, QFont::DemiBold, ColorRole::text},
    {13, QFont::Normal, ColorRole::text},
    {13, QFont::Normal, ColorRole::secondText},
    {12, QFont::Normal, ColorRole::secondText},
};

constexpr int comfortableWidth = 520;

}

Label::Label(Kind kind, const QString& text)
{
    const Lettering& lettering = letterings[std::size_t(kind)];
    setFont(fontOfSize(lettering.size, lettering.weight));
    setForegroundRole(lettering.color);
    setTextFormat(Qt::PlainText);
    setWordWrap(true);
    setText(text);
}

QSize Label::sizeHint() const { return layOut(comfortableWidth); }

QSize Label::minimumSizeHint() const { return wordWrap() ? QSize(0, fontMetrics().height()) : sizeHint(); }

int Label::heightForWidth(int width) const { return layOut(width).height(); }

void Label::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setPen(palette().color(foregroundRole()));
    if (alignment() & Qt::AlignVCenter)
        painter.translate(0, std::max(0, height() - heightForWidth(width())) / 2);
    layOut(width(), &painter);
}

QSize Label::layOut(int width, QPainter* painter) const
{
    const int lineHeight = qRound(font().pixelSize() * 1.38);
    const int leading = std::max(0, lineHeight - fontMetrics().height()) / 2;
    QSize size(0, 0);
    for (const QString& paragraph : text().split(u'\n')) {
        const Qt::LayoutDirection direction = paragraph.isRightToLeft() ? Qt::RightToLeft : Qt::LeftToRight;
        QTextOption option(QStyle::visualAlignment(direction, alignment()));
        option.setWrapMode(wordWrap() ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::NoWrap);
        option.setTextDirection(direction);
        QTextLayout layout(paragraph, font());
        layout.setTextOption(option);
        layout.beginLayout();
        for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
            line.setLineWidth(width);
            line.setPosition(QPoint(0, size.height() + leading));
            size = {std::max(size.width(), qCeil(line.naturalTextWidth())),
                size.height() + std::max(lineHeight, qCeil(line.height()))};
        }
        layout.endLayout();
        if (painter)
            layout.draw(painter, {});
    }
    return size;
}

QString verbatim(const QString& text) { return QString(text).replace(u'&', "&&"_L1).replace(u'\t', u' '); }
