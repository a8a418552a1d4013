#pragma once

#include "Base/Enumeration.h"

// Whether Dravlin may read the user's contacts.
enum class ContactsAccessState { notDetermined, authorized, denied, restricted, unavailable };

inline bool canReadContacts(ContactsAccessState state) { return state == ContactsAccessState::authorized; }

inline QString displayName(ContactsAccessState state)
{
    constexpr QLatin1StringView names[] = {QLatin1StringView("Not connected"), QLatin1StringView("Full access"),
        QLatin1StringView("Access denied"), QLatin1StringView("Access restricted"), QLatin1StringView("Unavailable")};
    return names[std::size_t(state)];
}
