#include "Rows/LauncherRow.h"

using namespace Qt::StringLiterals;

QString subtitleOf(QStringList parts)
{
    parts.removeAll(QString());
    return parts.join(u"  •  "_s);
}

QString onOneLine(QString text)
{
    // Copied texts can have millions of characters, and two lines of a row show a few hundred.
    constexpr qsizetype moreThanShown = 500;
    text.truncate(moreThanShown);
    return text.replace("\r\n"_L1, " "_L1).replace(u'\n', u' ').replace(u'\r', u' ');
}
