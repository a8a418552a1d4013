#include "Rows/LauncherRow.h"

using namespace Qt::StringLiterals;

namespace {

bool hasRightToLeftText(const QString& text)
{
    return std::ranges::any_of(text,
        [](QChar character) { return character.direction() == QChar::DirR || character.direction() == QChar::DirAL; });
}

}

QString subtitleOf(QStringList parts)
{
    parts.removeAll(QString());
    if (parts.size() > 1 && std::ranges::any_of(parts, hasRightToLeftText)) { // it would turn numbers beside it around
        constexpr QChar begin(0x2068), end(0x2069);
        for (QString& part : parts)
            part = begin + part + end;
    }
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
