#include "Panel/LineFont.h"

#include <QTextLayout>

namespace {

// No more of a text is measured than a line could hold.
constexpr qsizetype mostInOneLine = 160;

QStaticText shaped(QString line, Qt::LayoutDirection direction, const QFont& font)
{
    QTextOption option;
    option.setAlignment(Qt::AlignLeft | Qt::AlignAbsolute);
    // Else the full stop of an Arabic sentence would stand at its beginning.
    option.setTextDirection(direction);
    // Names of files may have breaks, which would begin another line.
    QStaticText text(line.replace(u'\n', u' ').replace(QChar::LineSeparator, u' '));
    text.setTextFormat(Qt::PlainText);
    text.setTextOption(option);
    text.prepare({}, font);
    return text;
}

}

bool LineFont::fitsOneLine(const QString& text, int width) const
{
    return text.size() <= mostInOneLine && (surelyFits(text, width) || this->width(text) <= width);
}

QList<QStaticText> LineFont::lines(const QString& text, int width) const
{
    const std::pair key(text, width);
    if (const auto* const known = m_lines.object(key))
        return *known;
    QList<QStaticText> lines;
    // The second line may begin with a name in other letters.
    const Qt::LayoutDirection direction = text.isRightToLeft() ? Qt::RightToLeft : Qt::LeftToRight;
    for (const QString& line : broken(text, width))
        lines.append(shaped(line, direction, *this));
    m_lines.insert(key, new QList(lines));
    return lines;
}

QStringList LineFont::broken(const QString& text, int width) const
{
    if (m_mostLines == 1)
        return {elided(text, width)};
    if (fitsOneLine(text, width))
        return {text};
    QTextLayout layout(text.left(mostInOneLine), *this);
    QTextOption wrapping;
    wrapping.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere); // addresses and keys are one long word
    layout.setTextOption(wrapping);
    layout.beginLayout();
    QTextLine line = layout.createLine();
    line.setLineWidth(width);
    layout.endLayout();
    const int end = line.textLength();
    return {text.left(end).trimmed(), elided(text.mid(end), width)};
}

QString LineFont::elided(const QString& text, int width) const
{
    if (text.size() <= mostInOneLine)
        return surelyFits(text, width) ? text : m_metrics.elidedText(text, m_cut, width);
    const qsizetype ending = m_cut == Qt::ElideMiddle ? mostInOneLine / 2 : 0;
    return m_metrics.elidedText(text.left(mostInOneLine - ending) + u'…' + text.right(ending), m_cut, width);
}

// Most texts are so much shorter than their line that the widths of their letters tell. Leaves room for what kerning
// adds. Some scripts join or stack their letters, and have to be shaped.
bool LineFont::surelyFits(const QString& text, int width) const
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

int LineFont::width(const QString& text) const
{
    if (const int* const known = m_widths.object(text))
        return *known;
    const int width = m_metrics.horizontalAdvance(text);
    m_widths.insert(text, new int(width));
    return width;
}
