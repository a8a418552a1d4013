#pragma once

#include <QCache>
#include <QFont>
#include <QFontMetrics>
#include <QHash>
#include <QStaticText>

// A font of the launcher's rows. Shaping a text is the dearest part of a keystroke and of opening the launcher, and
// most of what is painted was there a moment ago: so what is in sight is kept as shaped. Main thread alone.
class LineFont : public QFont {
public:
    LineFont(const QFont& font, int mostLines, Qt::TextElideMode cut = Qt::ElideRight)
        : QFont(font), m_mostLines(mostLines), m_cut(cut), m_metrics(font)
    {
    }

    bool fitsOneLine(const QString& text, int width) const;
    QList<QStaticText> lines(const QString& text, int width) const; // an ellipsis stands for what doesn't fit

private:
    QStringList broken(const QString& text, int width) const;
    QString elided(const QString& text, int width) const;
    bool surelyFits(const QString& text, int width) const;
    int width(const QString& text) const;

    const int m_mostLines; // 1 or 2
    const Qt::TextElideMode m_cut; // at the right or in the middle
    const QFontMetrics m_metrics;
    mutable QHash<QChar, int> m_letterWidths;
    mutable QCache<QString, int> m_widths{500}; // as many as the longest list has rows
    mutable QCache<std::pair<QString, int>, QList<QStaticText>> m_lines{50}; // more than are in sight
};
