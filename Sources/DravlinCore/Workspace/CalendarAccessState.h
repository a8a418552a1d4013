#pragma once

#include "Base/Enumeration.h"

// Whether Dravlin may read the user's calendars.
enum class CalendarAccessState { notDetermined, fullAccess, writeOnly, denied, restricted, unavailable };

inline bool canReadEvents(CalendarAccessState state) { return state == CalendarAccessState::fullAccess; }

inline QString displayName(CalendarAccessState state)
{
    constexpr QLatin1StringView names[] = {QLatin1StringView("Not connected"), QLatin1StringView("Full access"),
        QLatin1StringView("Write-only access"), QLatin1StringView("Access denied"),
        QLatin1StringView("Access restricted"), QLatin1StringView("Unavailable")};
    return names[std::size_t(state)];
}
