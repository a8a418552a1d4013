#include "Pasteboard/PlasmaStarts.h"

#include "GLib/SessionService.h"

#include <QFile>

#include <ctime>
#include <unistd.h>

namespace {

// 0 without Plasma.
quint32 processOfPlasma()
{
    constexpr const char* bus = "org.freedesktop.DBus";
    const auto answer = GLib::askSessionService(
        bus, "/org/freedesktop/DBus", bus, "GetConnectionUnixProcessID", g_variant_new("(s)", "org.kde.plasmashell"));
    guint32 process = 0;
    if (answer && g_variant_is_of_type(answer.get(), G_VARIANT_TYPE("(u)")))
        g_variant_get(answer.get(), "(u)", &process);
    return process;
}

std::chrono::seconds ageOf(quint32 process)
{
    constexpr qsizetype start = 19; // its place behind the name, which may hold spaces
    QFile file(QStringLiteral("/proc/%1/stat").arg(process));
    if (!file.open(QIODevice::ReadOnly))
        return std::chrono::seconds::max(); // it has ended
    const QByteArray all = file.readAll();
    const qint64 ticks = all.mid(all.lastIndexOf(')') + 2).split(' ').value(start).toLongLong();
    timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);
    return std::chrono::seconds(now.tv_sec - ticks / ::sysconf(_SC_CLK_TCK));
}

}

bool PlasmaStarts::areFollowedBy(qint64 change)
{
    constexpr std::chrono::seconds longestStart{15}; // on a busy machine
    const quint32 process = processOfPlasma();
    const std::lock_guard lock(m_mutex);
    if (process != 0 && process != m_process && ageOf(process) < longestStart) {
        m_process = process;
        m_firstChange = change;
    }
    return change == m_firstChange;
}
