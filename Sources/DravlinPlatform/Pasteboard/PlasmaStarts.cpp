#include "Pasteboard/PlasmaStarts.h"

#include "GLib/SessionService.h"

bool PlasmaStarts::areFollowedBy(qint64 change)
{
    constexpr const char* bus = "org.freedesktop.DBus";
    const auto answer = GLib::askSessionService(
        bus, "/org/freedesktop/DBus", bus, "GetNameOwner", g_variant_new("(s)", "org.kde.plasmashell"));
    if (!answer)
        return false; // there is no Plasma
    const QString present = GLib::taken(g_variant_print(answer.get(), false));
    const std::lock_guard lock(m_mutex);
    if (std::exchange(m_last, present) != present)
        m_firstChange = change;
    return change == m_firstChange;
}
