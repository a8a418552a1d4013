#include "System/MountedDisks.h"

#include "Background/CallsInTurn.h"
#include "Base/PathBytes.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSet>

#include <sys/statvfs.h>

#include <array>
#include <filesystem>
#include <mntent.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const QSet<QString> kindsWithoutFiles = {u"binfmt_misc"_s, u"bpf"_s, u"cgroup"_s, u"cgroup2"_s, u"configfs"_s,
    u"debugfs"_s, u"devpts"_s, u"devtmpfs"_s, u"efivarfs"_s, u"fusectl"_s, u"hugetlbfs"_s, u"mqueue"_s, u"nsfs"_s,
    u"proc"_s, u"pstore"_s, u"rpc_pipefs"_s, u"securityfs"_s, u"selinuxfs"_s, u"sysfs"_s, u"tracefs"_s};

// The kernel's own list, which asks no disk.
MountedDisks::Kinds mountedNow()
{
    MountedDisks::Kinds kinds;
    const std::unique_ptr<FILE, decltype(&::endmntent)> list(::setmntent("/proc/self/mounts", "re"), ::endmntent);
    mntent entry;
    std::array<char, 16384> texts;
    while (list && ::getmntent_r(list.get(), &entry, texts.data(), int(texts.size())))
        kinds.insert_or_assign(QFile::decodeName(entry.mnt_dir), QString::fromUtf8(entry.mnt_type)); // the upper one
    return kinds;
}

// What the kernel remembers of a disk may be answered without it, but never this.
void askDisk(const QString& folder)
{
    struct statvfs status;
    ::statvfs(QFile::encodeName(folder).constData(), &status);
}

// Shared by all, as a call that hangs outlasts whoever made it.
CallsInTurn& callsTo(const QString& mountedFolder)
{
    static std::mutex& mutex = *new std::mutex;
    static auto& known = *new std::map<QString, CallsInTurn>;
    const std::lock_guard lock(mutex);
    return known.try_emplace(mountedFolder, 500ms).first->second;
}

QString targetOfLink(const QString& path)
{
    std::error_code isNone;
    return QFile::decodeName(std::filesystem::read_symlink(bytesOfPath(path).toStdString(), isNone).c_str());
}

QStringList namesIn(const QString& path) { return path.split(u'/', Qt::SkipEmptyParts); }

}

MountedDisks::MountedDisks() : MountedDisks(mountedNow(), askDisk) { }

MountedDisks::MountedDisks(Kinds kinds, std::function<void(const QString& folder)> ask)
    : m_kinds(std::move(kinds)), m_ask(std::move(ask))
{
}

bool MountedDisks::answers(const QString& mountedFolder)
{
    const auto [known, isNew] = m_answers.try_emplace(mountedFolder);
    if (isNew) {
        const auto call = [ask = m_ask, mountedFolder] { ask(mountedFolder); };
        known->second = callsTo(mountedFolder).outcome(call).has_value();
    }
    return known->second;
}

// Goes from name to name, since each may lead to another disk.
std::optional<QString> MountedDisks::placeOf(const QString& path)
{
    int linksLeft = 40; // they may lead in a circle
    QString place; // empty for the root
    QStringList names = namesIn(path);
    while (!names.isEmpty()) {
        const QString name = names.takeFirst();
        if (name == ".."_L1)
            place.truncate(std::max<qsizetype>(place.lastIndexOf(u'/'), 0));
        if (name == "."_L1 || name == ".."_L1)
            continue;
        const QString next = place + u'/' + name;
        if (m_kinds.contains(next) && !answers(next))
            return std::nullopt;
        const QString target = targetOfLink(next);
        if (target.isEmpty() || linksLeft-- == 0) {
            place = next;
            continue;
        }
        if (target.startsWith(u'/'))
            place.clear();
        names = namesIn(target) + names;
    }
    return place.isEmpty() ? u"/"_s : place;
}

bool MountedDisks::answersForNamesIn(const QString& folder)
{
    const auto place = placeOf(folder);
    return place && std::ranges::all_of(m_kinds, [&](const auto& mount) {
        return QFileInfo(mount.first).path() != *place || answers(mount.first);
    });
}

QStringList MountedDisks::volumes()
{
    constexpr std::array places{"/media/"_L1, "/run/media/"_L1, "/mnt/"_L1};
    QStringList volumes;
    for (const auto& [folder, kind] : m_kinds) {
        const auto isBelow = [place = folder + u'/'](QLatin1StringView outer) { return place.startsWith(outer); };
        if (std::ranges::any_of(places, isBelow) && !kindsWithoutFiles.contains(kind) && answers(folder))
            volumes.append(folder);
    }
    return volumes;
}

QStringList MountedDisks::closedFoldersWithin(const QString& folder)
{
    const auto place = placeOf(folder);
    if (!place)
        return {folder};
    const auto isWithin = [](const QString& outer, const QString& inner) {
        return inner == outer || inner.startsWith(outer.endsWith(u'/') ? outer : outer + u'/');
    };
    QStringList closed; // as their own places
    for (const auto& [mounted, kind] : m_kinds) {
        const auto isAbove = [&, inner = mounted](const QString& outer) { return isWithin(outer, inner); };
        if (isWithin(*place, mounted) && std::ranges::none_of(closed, isAbove)
            && (kindsWithoutFiles.contains(kind) || !answers(mounted)))
            closed.append(mounted);
    }
    for (QString& each : closed)
        each = QDir::cleanPath(folder + u'/' + each.sliced(place->size()));
    return closed;
}
