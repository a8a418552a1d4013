#pragma once

#include <QStringList>

// A symbol with what it means, or a text alone.
struct LauncherBadge {
    QString symbol;
    QString text;

    bool operator==(const LauncherBadge&) const = default;
};

// What a row of the launcher says.
struct LauncherRow {
    QString symbol; // where there is no picture
    QString title;
    QList<LauncherBadge> badges = {};
    QString subtitle = {};
    QString kind;
    QString actionSymbol;
    QString hint; // for screen readers: what Return does
    bool isPath = false; // cut in the middle where it is too long, since its end tells it from others

    bool operator==(const LauncherRow&) const = default;
};

QString subtitleOf(QStringList parts); // leaves out the empty ones
QString onOneLine(QString text); // and no more of it than a row could show
