#include "System/SystemFileIndex.h"

#include "GLib/Objects.h"
#include "Processes/Pipe.h"

#include <QDeadlineTimer>
#include <QUrl>

#include <gio/gunixfdlist.h>

#include <poll.h>

using namespace Qt::StringLiterals;
using GLib::Owned;

namespace {

// GNOME's file miner answers queries for others under this name.
constexpr const char* service = "org.freedesktop.Tracker3.Miner.Files";
constexpr const char* path = "/org/freedesktop/Tracker3/Endpoint";
constexpr const char* interface = "org.freedesktop.Tracker3.Endpoint";

constexpr const char* query = R"(
    SELECT ?address {
        GRAPH tracker:FileSystem {
            ?file a nfo:FileDataObject ; nie:url ?address ; nfo:fileName ?name ; nfo:fileLastModified ?changed .
        }
        FILTER (CONTAINS(tracker:unaccent(tracker:case-fold(?name)), tracker:unaccent(tracker:case-fold(~text))))
    }
    ORDER BY DESC(?changed) LIMIT )";

// Asks the miner to write its answer into a file.
bool ask(
    const QString& text, int limit, const Descriptor& answer, const QDeadlineTimer& deadline, GCancellable* cancellable)
{
    const auto bus = GLib::sessionBus(cancellable);
    if (!bus)
        return false;

    GVariantBuilder arguments;
    g_variant_builder_init(&arguments, G_VARIANT_TYPE("a{sv}"));
    g_variant_builder_add(&arguments, "{sv}", "text", g_variant_new_string(text.toUtf8().constData()));
    const QByteArray limitedQuery = query + QByteArray::number(limit);
    const Owned<GUnixFDList> files(g_unix_fd_list_new());
    g_unix_fd_list_append(files.get(), answer.get(), nullptr);
    const Owned<GVariant> reply(g_dbus_connection_call_with_unix_fd_list_sync(bus.get(), service, path, interface,
        "Query", g_variant_new("(sha{sv})", limitedQuery.constData(), 0, &arguments), nullptr,
        G_DBUS_CALL_FLAGS_NO_AUTO_START, std::max(int(deadline.remainingTime()), 1), files.get(), nullptr, cancellable,
        nullptr));
    return reply != nullptr;
}

QByteArray readUntil(const QDeadlineTimer& deadline, const Descriptor& file, std::stop_token stop)
{
    QByteArray answer;
    char part[4096];
    pollfd readable{file.get(), POLLIN, 0};
    while (!stop.stop_requested() && ::poll(&readable, 1, int(deadline.remainingTime())) > 0) {
        const ssize_t size = ::read(file.get(), part, sizeof part);
        if (size <= 0)
            break;
        answer.append(part, size);
    }
    return answer;
}

// Each row tells the number of its columns, their types and where each one ends, and then holds their texts. Ours have
// one column.
QStringList pathsIn(const QByteArray& answer)
{
    struct Header {
        qint32 columns, type, end;
    };
    QStringList paths;
    qsizetype start = 0;
    for (Header header; start + qsizetype(sizeof header) < answer.size(); start += header.end + 1) {
        std::memcpy(&header, answer.constData() + start, sizeof header);
        start += sizeof header;
        if (header.columns != 1 || header.end < 0 || header.end >= answer.size() - start)
            break; // cut off
        if (const QUrl address = QUrl::fromEncoded(answer.sliced(start, header.end)); address.isLocalFile())
            paths.append(address.toLocalFile());
    }
    return paths;
}

}

QStringList SystemFileIndex::filesNamed(
    const QString& text, int limit, std::chrono::milliseconds time, std::stop_token stop)
{
    const QDeadlineTimer deadline(time);
    const Owned<GCancellable> cancellable(g_cancellable_new());
    const std::stop_callback cancel(stop, [&] { g_cancellable_cancel(cancellable.get()); });
    Pipe pipe;
    if (!ask(text, limit, pipe.writing, deadline, cancellable.get()))
        return {};
    pipe.writing = Descriptor(); // the miner has its own
    return pathsIn(readUntil(deadline, pipe.reading, stop));
}
