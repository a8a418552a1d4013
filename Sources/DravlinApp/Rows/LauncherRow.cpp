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
    constexpr qsizetype moreThanShown = 1000;
    text.truncate(moreThanShown);
    // Code is indented, and its first words would stand far apart.
    std::ranges::replace_if(
        text, [](QChar character) { return character.isSpace(); }, u' ');
    const auto repeated =
        std::ranges::unique(text, [](QChar left, QChar right) { return left == u' ' && right == u' '; });
    text.chop(repeated.size());
    return text.size() > 1 ? text.trimmed() : text; // a blank alone isn't an empty text
}
