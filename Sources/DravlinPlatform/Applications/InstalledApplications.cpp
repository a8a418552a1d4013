#include "Applications/InstalledApplications.h"

#include "Base/ApplicationIdentifier.h"
#include "GLib/Objects.h"
#include "System/CurrentDesktop.h"
#include "System/MountedDisks.h"

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QStandardPaths>

#include <gio/gdesktopappinfo.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <set>

using namespace Qt::StringLiterals;
using GLib::Owned;
using GLib::taken;

namespace {

// Below those that hold what applications share. Some may be missing, and come later.
QStringList sharedFolders(QLatin1StringView name)
{
    QStringList dataFolders = QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation);
    // A session that didn't read the system's profile misses these.
    dataFolders << dataFolders.value(0) + "/flatpak/exports/share"_L1 << u"/var/lib/flatpak/exports/share"_s
                << u"/var/lib/snapd/desktop"_s;
    QStringList folders;
    for (const QString& folder : dataFolders)
        folders << QDir::cleanPath(folder) + u'/' + name;
    folders.removeDuplicates();
    return folders;
}

// Each hides the entries of the same identifier in those behind it.
QStringList entryFolders() { return sharedFolders("applications"_L1); }

// GLib leaves out an application whose program is missing, and would never come back from looking for it on a disk that
// is out of reach. There it isn't missing.
void passOverDisksOutOfReach(GKeyFile* keys, MountedDisks& disks)
{
    for (const char* const key : {G_KEY_FILE_DESKTOP_KEY_TRY_EXEC, G_KEY_FILE_DESKTOP_KEY_EXEC}) {
        const QString command = taken(g_key_file_get_string(keys, G_KEY_FILE_DESKTOP_GROUP, key, nullptr));
        const QString program = QProcess::splitCommand(command).value(0);
        if (program.startsWith(u'/') && !disks.answersAt(program))
            g_key_file_set_string(keys, G_KEY_FILE_DESKTOP_GROUP, key, "true");
    }
}

// Cinnamon's menu also has what is for GNOME alone, such as its usual terminal, but none of GNOME's settings.
bool isInMenu(GDesktopAppInfo* entry, const QString& program)
{
    return g_app_info_should_show(G_APP_INFO(entry))
        || (isDesktop("X-Cinnamon"_L1) && program != "gnome-control-center"_L1
            && g_desktop_app_info_has_key(entry, G_KEY_FILE_DESKTOP_KEY_ONLY_SHOW_IN)
            && g_desktop_app_info_get_show_in(entry, "GNOME") && !g_desktop_app_info_get_nodisplay(entry));
}

std::optional<InstalledApplication> read(const QString& identifier, const QString& path, MountedDisks& disks)
{
    const std::unique_ptr<GKeyFile, decltype(&g_key_file_unref)> keys(g_key_file_new(), g_key_file_unref);
    if (!g_key_file_load_from_file(keys.get(), QFile::encodeName(path).constData(), G_KEY_FILE_NONE, nullptr))
        return std::nullopt;
    passOverDisksOutOfReach(keys.get(), disks);
    // Nothing comes back for what isn't an application, or when its program is missing.
    const Owned<GDesktopAppInfo> entry(g_desktop_app_info_new_from_keyfile(keys.get()));
    if (!entry || g_desktop_app_info_get_is_hidden(entry.get()))
        return std::nullopt;

    InstalledApplication application;
    application.identifier = identifier;
    application.path = path;
    application.name = taken(g_desktop_app_info_get_locale_string(entry.get(), G_KEY_FILE_DESKTOP_KEY_NAME));
    if (application.name.isEmpty())
        application.name = identifier;
    application.originalName = taken(g_desktop_app_info_get_string(entry.get(), G_KEY_FILE_DESKTOP_KEY_NAME));
    application.iconName = taken(g_desktop_app_info_get_string(entry.get(), G_KEY_FILE_DESKTOP_KEY_ICON));
    if (const char* const* keywords = g_desktop_app_info_get_keywords(entry.get())) {
        for (; *keywords; ++keywords)
            application.keywords << QString::fromUtf8(*keywords);
    }
    // Translations lack some of them: a French character map knows "émoji" alone.
    const QString original = taken(g_desktop_app_info_get_string(entry.get(), "Keywords"));
    for (const QString& keyword : original.split(u';', Qt::SkipEmptyParts)) {
        if (!application.keywords.contains(keyword))
            application.keywords << keyword;
    }
    for (const auto& text : {g_desktop_app_info_get_locale_string, g_desktop_app_info_get_string}) {
        const QString kind = taken(text(entry.get(), G_KEY_FILE_DESKTOP_KEY_GENERIC_NAME));
        if (!kind.isEmpty() && !application.kinds.contains(kind))
            application.kinds << kind;
    }
    application.windowClass = QString::fromUtf8(g_desktop_app_info_get_startup_wm_class(entry.get()));
    // GLib itself takes a quoted path for two words.
    application.program =
        QProcess::splitCommand(QFile::decodeName(g_app_info_get_commandline(G_APP_INFO(entry.get())))).value(0);
    application.isListed = isInMenu(entry.get(), application.program);
    const QList<QByteArray> categories = QByteArray(g_desktop_app_info_get_categories(entry.get())).split(';');
    application.isTerminal = categories.contains("TerminalEmulator");
    application.isFileManager = categories.contains("FileManager") || identifier == "caja-browser"_L1 // which is MATE's
        || identifier == "nemo"_L1; // and Cinnamon's
    application.runsInTerminal = g_desktop_app_info_get_boolean(entry.get(), G_KEY_FILE_DESKTOP_KEY_TERMINAL);
    return application;
}

// All entries as last read, and how their folders looked then.
class Entries {
public:
    QList<InstalledApplication> all()
    {
        const std::lock_guard lock(m_mutex);
        if (!isCurrent()) {
            refresh();
            m_lastSeen = std::make_shared<const QList<InstalledApplication>>(m_applications);
        }
        return m_applications;
    }

    QList<InstalledApplication> lastSeen()
    {
        const auto applications = m_lastSeen.load();
        return applications ? *applications : all();
    }

private:
    using Time = std::filesystem::file_time_type;

    // A missing folder has a time too, as it may come.
    static Time changeTime(const std::filesystem::path& folder)
    {
        std::error_code ignored;
        return std::filesystem::last_write_time(folder, ignored);
    }

    bool isCurrent() const
    {
        return m_isSettled && m_folders == entryFolders() && linkedFoldersAnswer()
            && std::all_of(m_changeTimes.begin(), m_changeTimes.end(),
                [](const auto& known) { return changeTime(known.first) == known.second; });
    }

    // Unlike the others, they may lie on any disk.
    bool linkedFoldersAnswer() const
    {
        if (m_linkedFolders.isEmpty())
            return true;
        MountedDisks disks;
        return std::ranges::all_of(m_linkedFolders, [&](const QString& folder) { return disks.answersAt(folder); });
    }

    void refresh()
    {
        const Time start = Time::clock::now();
        m_folders = entryFolders();
        m_changeTimes.clear();
        m_linkedFolders.clear();
        m_applications.clear();
        std::set<QString> seen;
        MountedDisks disks;
        for (const QString& folder : std::as_const(m_folders))
            readFolder(folder, seen, disks);
        // Clocks of file systems are coarse: what comes right behind the last change may carry the same time.
        constexpr std::chrono::seconds tick(2);
        const Time end = Time::clock::now();
        m_isSettled = std::all_of(m_changeTimes.begin(), m_changeTimes.end(),
            [&](const auto& known) { return known.second < start - tick || known.second > end + tick; });
    }

    void readFolder(const QString& folder, std::set<QString>& seen, MountedDisks& disks)
    {
        namespace files = std::filesystem;
        const files::path root = QFile::encodeName(folder).toStdString();
        m_changeTimes[root] = changeTime(root);
        std::error_code error, ignored;
        std::vector<files::path> entries;
        std::set<files::path> entered = {files::canonical(root, ignored)}; // links may lead in a circle
        constexpr auto options =
            files::directory_options::skip_permission_denied | files::directory_options::follow_directory_symlink;
        for (files::recursive_directory_iterator entry(root, options, error); !error && entry != files::end(entry);
             entry.increment(error)) {
            const files::path& path = entry->path();
            const bool isLink = entry->is_symlink(ignored);
            if (isLink && !disks.answersAt(QFile::decodeName(path.c_str()))) {
                entry.disable_recursion_pending();
            } else if (entry->is_directory(ignored)) {
                if (isLink)
                    m_linkedFolders << QFile::decodeName(path.c_str());
                const bool isNew = entered.insert(files::canonical(path, ignored)).second;
                if (isLink && !isNew)
                    entry.disable_recursion_pending();
                else
                    m_changeTimes[path] = changeTime(path);
            } else if (path.extension() == ".desktop") {
                entries.push_back(path);
            }
        }
        for (const files::path& path : entries) {
            const files::path name = path.lexically_relative(root).replace_extension();
            const QString identifier = QFile::decodeName(name.c_str()).replace(u'/', u'-');
            if (!seen.insert(identifier).second)
                continue;
            if (const auto application = read(identifier, QFile::decodeName(path.c_str()), disks))
                m_applications << *application;
        }
    }

    std::mutex m_mutex;
    QList<InstalledApplication> m_applications;
    QStringList m_folders;
    std::map<std::filesystem::path, Time> m_changeTimes;
    QStringList m_linkedFolders;
    bool m_isSettled = false;
    std::atomic<std::shared_ptr<const QList<InstalledApplication>>> m_lastSeen;
};

Entries& entries()
{
    static Entries entries;
    return entries;
}

}

QList<InstalledApplication> InstalledApplications::all() { return entries().all(); }

QList<InstalledApplication> InstalledApplications::lastSeen() { return entries().lastSeen(); }

QStringList InstalledApplications::iconFolders()
{
    return QStringList(QDir::homePath() + "/.icons"_L1) + sharedFolders("icons"_L1);
}

std::optional<InstalledApplication> InstalledApplications::find(
    const QString& identifier, const QList<InstalledApplication>& applications)
{
    if (identifier.isEmpty()) // most windows declare none, and the list can be long
        return std::nullopt;
    const QString exact = withoutDesktopEnding(identifier);
    const QString searched = comparableApplicationIdentifier(identifier);
    std::optional<InstalledApplication> found;
    for (const InstalledApplication& application : applications) {
        if (withoutDesktopEnding(application.identifier) == exact) // others may differ in letter case alone
            return application;
        if (!found && comparableApplicationIdentifier(application.identifier) == searched)
            found = application;
    }
    return found;
}
