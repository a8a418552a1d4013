#pragma once

#include "Text/CanonicalText.h"

// Applications are known by the names of their desktop files: "org.gnome.TextEditor". People write them in any letter
// case, with or without the file's ending.

inline QString withoutDesktopEnding(const QString& identifier)
{
    constexpr QLatin1StringView ending(".desktop");
    return identifier.endsWith(ending) ? identifier.chopped(ending.size()) : identifier;
}

// Two identifiers mean the same application when this form of both is equal.
inline QString comparableApplicationIdentifier(const QString& identifier)
{
    return withoutDesktopEnding(CanonicalText::lowerCased(identifier));
}
