#include "Applications/OwnUnit.h"

#include "Base/UserFolders.h"
#include "GLib/Objects.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QThread>

#include <sys/socket.h>

using namespace Qt::StringLiterals;

namespace {

bool unitContains(const QByteArray& name, const QString& process = u"self"_s)
{
    QFile groups(u"/proc/%1/cgroup"_s.arg(process));
    return groups.open(QFile::ReadOnly) && groups.readAll().contains(name);
}

// Each byte that units can't have in their names, and the hyphen, which parts them.
QByteArray escaped(const QString& text)
{
    QByteArray escaped;
    for (const char each : text.toUtf8()) {
        const bool isPlain = g_ascii_isalnum(each) || each == '.' || each == '_';
        escaped += isPlain ? QByteArray(1, each) : "\\x" + QByteArray(1, each).toHex();
    }
    return escaped;
}

QByteArray nameInUnit(const QString& entryPath)
{
    constexpr qsizetype longest = 200; // of 255 for the whole name
    QString application = QFileInfo(entryPath).completeBaseName();
    while (escaped(application).size() > longest)
        application.chop(1);
    return escaped(application);
}

constexpr timeval patience{.tv_sec = 1, .tv_usec = 0}; // with systemd

void moveTo(const QByteArray& unit, pid_t process, const QDeadlineTimer& deadline)
{
    const auto bus = GLib::sessionBus();
    if (!bus)
        return;
    GVariant* const arguments = g_variant_new_parsed("(%s, 'fail', [('PIDs', <[%u]>), ('Slice', <'app.slice'>),"
                                                     " ('CollectMode', <'inactive-or-failed'>)], @a(sa(sv)) [])",
        unit.constData(), guint32(process));
    const GLib::Owned<GVariant> job(g_dbus_connection_call_sync(bus.get(), "org.freedesktop.systemd1",
        "/org/freedesktop/systemd1", "org.freedesktop.systemd1.Manager", "StartTransientUnit", arguments, nullptr,
        G_DBUS_CALL_FLAGS_NO_AUTO_START, std::max(int(deadline.remainingTime()), 1), nullptr, nullptr));
    while (job && !unitContains(unit, QString::number(process)) && !deadline.hasExpired()) // it answers beforehand
        QThread::msleep(1);
}

}

bool hasOwnUnit() { return unitContains(UserFolders::dravlin.toUtf8()); }

OwnUnit::OwnUnit(const QString& entryPath)
{
    if (unitContains("/session-")) // as on Xfce, with all programs of the desktop; some are meant to outlive it
        return;
    int ends[2];
    if (::socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0)
        return;
    ::setsockopt(ends[0], SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience); // also when Dravlin ends meanwhile
    m_outside = Descriptor(ends[0]);
    m_inside = Descriptor(ends[1]);
    m_mover = std::thread([this, application = nameInUnit(entryPath)] { moveProcesses(application); });
}

OwnUnit::~OwnUnit()
{
    if (!m_mover.joinable())
        return;
    ::shutdown(m_outside.get(), SHUT_RDWR);
    m_mover.join();
}

void OwnUnit::moveProcesses(const QByteArray& application) const
{
    // For all together: a program that opens one file alone is started for each.
    const QDeadlineTimer deadline(std::chrono::seconds(patience.tv_sec));
    pid_t process = 0;
    while (::recv(m_inside.get(), &process, sizeof process, 0) == sizeof process) {
        moveTo("app-dravlin-" + application + '-' + QByteArray::number(process) + ".scope", process, deadline);
        ::send(m_inside.get(), "", 1, MSG_NOSIGNAL);
    }
}

void OwnUnit::enter() const
{
    const pid_t process = ::getpid();
    char none;
    if (::send(m_outside.get(), &process, sizeof process, MSG_NOSIGNAL) > 0)
        std::ignore = ::recv(m_outside.get(), &none, 1, 0);
}
