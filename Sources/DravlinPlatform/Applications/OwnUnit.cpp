#include "Applications/OwnUnit.h"

#include "Base/UserFolders.h"
#include "GLib/Objects.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

bool unitContains(const QByteArray& name)
{
    QFile groups(u"/proc/self/cgroup"_s);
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

}

bool hasOwnUnit() { return unitContains(UserFolders::dravlin.toUtf8()); }

void moveToOwnUnit(const QString& entryPath, qint64 processID)
{
    if (unitContains("/session-")) // as on Xfce, with all programs of the desktop; some are meant to outlive it
        return;
    const auto bus = GLib::sessionBus();
    if (!bus)
        return;
    constexpr qsizetype longest = 200; // of 255 for the whole name
    QString application = QFileInfo(entryPath).completeBaseName();
    while (escaped(application).size() > longest)
        application.chop(1);
    const QByteArray unit = "app-dravlin-" + escaped(application) + '-' + QByteArray::number(processID) + ".scope";
    GVariant* const arguments = g_variant_new_parsed("(%s, 'fail', [('PIDs', <[%u]>), ('Slice', <'app.slice'>),"
                                                     " ('CollectMode', <'inactive-or-failed'>)], @a(sa(sv)) [])",
        unit.constData(), guint32(processID));
    g_dbus_connection_call(bus.get(), "org.freedesktop.systemd1", "/org/freedesktop/systemd1",
        "org.freedesktop.systemd1.Manager", "StartTransientUnit", arguments, nullptr, G_DBUS_CALL_FLAGS_NO_AUTO_START,
        -1, nullptr, nullptr, nullptr);
}
