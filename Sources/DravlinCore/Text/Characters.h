#pragma once

#include <QString>
#include <QStringList>

// User-perceived characters: what a reader counts as one, however many code points it takes. Lengths and limits that
// people see count these. An offset is an index into the QString; a position counts characters.
namespace Characters {

qsizetype count(QStringView text);

QString first(const QString& text, qsizetype count);
QString withoutFirst(const QString& text, qsizetype count);
QStringList split(const QString& text);

// A position beyond the end gives the text's size. An offset inside a character gives the position of that character.
qsizetype offset(QStringView text, qsizetype position);
qsizetype position(QStringView text, qsizetype offset);

// Where characters begin and end: ascending offsets from 0 to the text's size.
QList<qsizetype> boundaries(QStringView text);
bool isBoundary(QStringView text, qsizetype offset);

// Like QStringView::indexOf, but a match begins and ends between two characters. In scripts whose marks are typed by
// keys of their own, it may also end before a mark.
qsizetype indexOf(QStringView text, QStringView part, qsizetype from = 0);

}
