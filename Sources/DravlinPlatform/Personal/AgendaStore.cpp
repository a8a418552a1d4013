#include "Personal/AgendaStore.h"

#include "Background/Background.h"
#include "Background/DetachedCall.h"
#include "Base/Reason.h"
#include "GLib/Objects.h"
#include "Processes/ChildProgram.h"
#include "System/Installation.h"
#include "System/PreferenceSuite.h"

#include <QFileInfo>

#include <sysexits.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const QString grantedKey = u"granted"_s;

constexpr auto timeToStartServer = 20s;
constexpr qsizetype maximumAnswerBytes = 32 * 1024 * 1024; // the most contacts, with every field at its limit

// The bus itself answers this.
bool busLists(GDBusConnection* bus, const char* list, const char* namePrefix)
{
    constexpr int usualPatience = -1;
    const GLib::Owned<GVariant> answer(
        g_dbus_connection_call_sync(bus, "org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus", list,
            nullptr, G_VARIANT_TYPE("(as)"), G_DBUS_CALL_FLAGS_NONE, usualPatience, nullptr, nullptr));
    if (!answer)
        throw ErrorWithReason(AgendaReaderError::busIsSilent, {}, u"The desktop doesn’t answer."_s);
    g_autoptr(GVariantIter) names = nullptr;
    g_variant_get(answer.get(), "(as)", &names);
    for (const char* name = nullptr; g_variant_iter_next(names, "&s", &name);) {
        if (g_str_has_prefix(name, namePrefix))
            return true;
    }
    return false;
}

bool desktopHasServer()
{
    static constexpr char server[] = "org.gnome.evolution.dataserver.Sources"; // and the number of its version
    const auto ask = [] {
        const auto bus = GLib::sessionBus();
        return bus && (busLists(bus.get(), "ListActivatableNames", server) || busLists(bus.get(), "ListNames", server));
    };
    auto answer = outcomeUnlessStopped(ask, Background::quitting());
    return answer && answer->get();
}

}

QString AgendaReader::installedProgram() { return Installation::running().helperPath(u"DravlinAgendaReader"_s); }

AgendaStore::Access AgendaStore::access() const
{
    if (!QFileInfo(m_reader.program).isExecutable() || !desktopHasServer())
        return Access::unavailable;
    return PreferenceSuite(consentSuite).texts(grantedKey).contains(rawValue(m_kind)) ? Access::granted
                                                                                      : Access::notGranted;
}

bool AgendaStore::grant() const
{
    PreferenceSuite(consentSuite).changeTexts(grantedKey, [&](auto& kinds) { kinds.insert(rawValue(m_kind)); });
    return access() == Access::granted;
}

std::optional<QByteArray> AgendaStore::askReader(std::stop_token stop, Date start, Date end) const
{
    if (access() != Access::granted)
        return std::nullopt;
    const ChildProgram reader{
        .program = m_reader.program,
        .input = Json::encode(AgendaRequest{m_kind, start, end, m_reader.patience.count()}),
        .timeLimit = timeToStartServer + m_reader.patience,
        .maximumOutputBytes = maximumAnswerBytes,
        .keptErrorBytes = 0, // a library's warning may quote an event or a card
    };
    const ChildProgramResult result = reader.run(stop);
    if (result.exitCode == EX_UNAVAILABLE) { // the bus may know how to start a server that isn't installed
        throw ErrorWithReason(AgendaReaderError::failed, {EX_UNAVAILABLE},
            u"It needs Evolution Data Server, whose package is evolution-data-server."_s);
    }
    if (result.exitCode != EX_OK)
        throw Error(AgendaReaderError::failed, {result.exitCode.value_or(-1)});
    return result.output;
}
