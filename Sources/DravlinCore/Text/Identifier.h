#pragma once

#include <QStringView>

#include <algorithm>

// ASCII letters, digits, ".", "-" and "_", at least one and at most so many of them. Files, addresses and command lines
// take such a text for what it is.
inline bool isIdentifier(QStringView text, qsizetype maximumLength)
{
    const auto isAllowed = [](QChar unit) {
        return unit.unicode() < 0x80 && (unit.isLetterOrNumber() || unit == u'.' || unit == u'-' || unit == u'_');
    };
    return !text.isEmpty() && text.size() <= maximumLength && std::ranges::all_of(text, isAllowed);
}
