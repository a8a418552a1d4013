#pragma once

#include "Text/CanonicalText.h"

// Applications are known by the names of their desktop files: "org.gnome.TextEditor". People write them in any letter
// case, with or without the file's ending. Two identifiers mean the same application when this form of both is equal.
inline QString comparableApplicationIdentifier(const QString& identifier)
{
    constexpr QLatin1StringView ending(".desktop");
    const QString lowered = CanonicalText::lowerCased(identifier);
    return lowered.endsWith(ending) ? lowered.chopped(ending.size()) : lowered;
}
