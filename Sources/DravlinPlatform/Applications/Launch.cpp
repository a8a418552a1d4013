#include "Applications/Launch.h"

#include "Applications/AskDisk.h"
#include "Applications/InstalledApplications.h"
#include "Applications/KdeChoice.h"
#include "Applications/OwnUnit.h"
#include "Applications/StartToken.h"
#include "Base/PathBytes.h"
#include "Base/Reason.h"
#include "GLib/Objects.h"
#include "GLib/SessionService.h"
#include "Wayland/WaylandDesktop.h"

#include <QDir>
#include <QFileInfo>
#include <QMap>
#include <QScopeGuard>
#include <QStandardPaths>

#include <gio/gdesktopappinfo.h>

#include <unistd.h>

using namespace Qt::StringLiterals;
using GLib::Owned;

namespace {

struct DesktopSettings {
    QLatin1StringView program; // its entry says itself on which desktops it is to be shown
    QLatin1StringView startupPage; // the entry of what lists the programs that start at login
};

constexpr DesktopSettings settingsOfDesktops[] = {
    {"org.gnome.Settings"_L1, {}},
    {"gnome-control-center"_L1, {}},
    {"systemsettings"_L1, "kcm_autostart"_L1},
    {"xfce-settings-manager"_L1, "xfce-session-settings"_L1},
    {"cinnamon-settings"_L1, "cinnamon-settings-startup"_L1},
    {"matecc"_L1, "mate-session-properties"_L1},
    {"lxqt-config"_L1, "lxqt-config-session"_L1},
    {"budgie-control-center"_L1, {}},
};

const QString nothingOpensIt = u"None of your applications can open it."_s;
const QString programIsMissing = u"Its program isn’t installed."_s;

[[noreturn]] void fail(const QString& subject, GError* error, const QString& withoutApplication = nothingOpensIt)
{
    const auto release = qScopeGuard([error] { g_error_free(error); });
    const auto is = [error](GIOErrorEnum code) { return g_error_matches(error, G_IO_ERROR, code); };
    if (is(G_IO_ERROR_NOT_SUPPORTED))
        throw ErrorWithReason(LaunchError::noApplication, {subject}, withoutApplication);
    const QString reason = is(G_IO_ERROR_NOT_FOUND) ? u"The file or folder doesn’t exist."_s
        : is(G_IO_ERROR_PERMISSION_DENIED)          ? u"You have no access to it."_s
                                                    : QString();
    throw ErrorWithReason(LaunchError::failed, {subject, QString::fromUtf8(error->message)}, reason);
}

Owned<GFile> fileAt(const QString& path) { return Owned<GFile>(g_file_new_for_path(bytesOfPath(path).constData())); }

QString addressOf(GFile* file) { return GLib::taken(g_file_get_uri(file)); }

// GLib asks the bus for an application that wants it so, and calls that a success whatever the bus answers.
bool isRefusedByBus(GDesktopAppInfo* entry, const QString& entryPath)
{
    if (!g_desktop_app_info_get_boolean(entry, G_KEY_FILE_DESKTOP_KEY_DBUS_ACTIVATABLE) || !GLib::sessionBus())
        return false;
    const QByteArray name = QFileInfo(entryPath).completeBaseName().toUtf8();
    return !GLib::askSessionService("org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus",
        "StartServiceByName", g_variant_new("(su)", name.constData(), 0));
}

using KeyFile = std::unique_ptr<GKeyFile, decltype(&g_key_file_unref)>;

KeyFile keysOf(const QString& entryPath)
{
    KeyFile keys(g_key_file_new(), g_key_file_unref);
    g_key_file_load_from_file(keys.get(), QFile::encodeName(entryPath).constData(), G_KEY_FILE_NONE, nullptr);
    return keys;
}

// Null for what isn't an application, or when its program is missing.
Owned<GDesktopAppInfo> startableEntry(const QString& entryPath)
{
    const QByteArray path = QFile::encodeName(entryPath);
    // This also looks for the program.
    Owned<GDesktopAppInfo> entry = askDisk(
        entryPath, [path] { return Owned<GDesktopAppInfo>(g_desktop_app_info_new_from_filename(path.constData())); });
    // Without its file's name it has no name on the bus, and its command line is run.
    if (entry && isRefusedByBus(entry.get(), entryPath))
        entry.reset(g_desktop_app_info_new_from_keyfile(keysOf(entryPath).get()));
    return entry;
}

// One that runs the command line behind its "-e". Empty where there is none.
QString terminalProgram()
{
    const QString preferred = u"x-terminal-emulator"_s;
    if (!QStandardPaths::findExecutable(preferred).isEmpty())
        return preferred;
    QMap<QString, QString> programs; // "foot" before "footclient", which needs a server
    for (const InstalledApplication& application : InstalledApplications::all()) {
        const bool isInSandbox = QFileInfo(application.program).fileName() == "flatpak"_L1;
        if (application.isTerminal && application.isListed && !isInSandbox)
            programs.insert(application.identifier, application.program);
    }
    return programs.isEmpty() ? QString() : programs.first();
}

// For an application that needs a terminal, where GLib knows none of those that are installed.
Owned<GDesktopAppInfo> entryInTerminal(const QString& entryPath)
{
    const QString terminal = askDisk(entryPath, terminalProgram);
    if (terminal.isEmpty())
        return {};
    const KeyFile keys = keysOf(entryPath);
    const QString command =
        GLib::taken(g_key_file_get_string(keys.get(), G_KEY_FILE_DESKTOP_GROUP, G_KEY_FILE_DESKTOP_KEY_EXEC, nullptr));
    const QString whole = GLib::taken(g_shell_quote(terminal.toUtf8().constData())) + " -e "_L1 + command;
    g_key_file_set_string(
        keys.get(), G_KEY_FILE_DESKTOP_GROUP, G_KEY_FILE_DESKTOP_KEY_EXEC, whole.toUtf8().constData());
    g_key_file_set_boolean(keys.get(), G_KEY_FILE_DESKTOP_GROUP, G_KEY_FILE_DESKTOP_KEY_TERMINAL, false);
    return Owned<GDesktopAppInfo>(g_desktop_app_info_new_from_keyfile(keys.get()));
}

struct Surroundings {
    OwnUnit unit;
    QByteArray folder; // none where the entry names one
};

// Runs in the new process, where hardly anything may be called.
void detach(gpointer surroundings)
{
    const auto& [unit, folder] = *static_cast<const Surroundings*>(surroundings);
    ::setsid();
    if (!folder.isEmpty())
        std::ignore = ::chdir(folder.constData());
    unit.enter();
}

constexpr char tokenName[] = "XDG_ACTIVATION_TOKEN";

// GLib asks for it where an entry has "StartupNotify", and hands it on in DESKTOP_STARTUP_ID or over the bus. A
// terminal would leave it, old by then, to whatever is started there.
char* tokenOf(GAppLaunchContext* context, GAppInfo*, GList*)
{
    return g_strdup(static_cast<const char*>(g_object_get_data(G_OBJECT(context), tokenName)));
}

GAppLaunchContext* newContext()
{
    const auto complete = [](gpointer type, gpointer) {
        static_cast<GAppLaunchContextClass*>(type)->get_startup_notify_id = tokenOf;
    };
    static const GType type = g_type_register_static_simple(G_TYPE_APP_LAUNCH_CONTEXT, "DravlinLaunchContext",
        sizeof(GAppLaunchContextClass), complete, sizeof(GAppLaunchContext), nullptr, GTypeFlags(0));
    return static_cast<GAppLaunchContext*>(g_object_new(type, nullptr));
}

// As KDE's System Settings and each of its pages do, in words that GLib doesn't know.
bool wantsToken(GDesktopAppInfo* entry)
{
    return g_desktop_app_info_get_boolean(entry, "X-KDE-StartupNotify")
        || g_desktop_app_info_has_key(entry, "X-KDE-AliasFor");
}

// Null once it has started. The entry may be a changed copy of the one that lies at this path.
GError* start(GDesktopAppInfo* entry, const QString& entryPath, const QStringList& addresses)
{
    GList* list = nullptr;
    const auto release = qScopeGuard([&list] { g_list_free_full(list, g_free); });
    for (const QString& address : addresses)
        list = g_list_append(list, g_strdup(address.toUtf8().constData()));
    // The desktop told these to Dravlin alone, for its own start. The last one is our own word to Qt.
    const Owned<GAppLaunchContext> context(newContext());
    for (const char* const own : {tokenName, "DESKTOP_AUTOSTART_ID", "QT_LINUX_ACCESSIBILITY_ALWAYS_ON"})
        g_app_launch_context_unsetenv(context.get(), own);
    // It may run already, behind the other windows.
    if (const QByteArray token = startToken(); !token.isEmpty()) {
        g_object_set_data_full(G_OBJECT(context.get()), tokenName, g_strdup(token.constData()), g_free);
        if (isWaylandDesktop()) // where Dolphin, for one, knows it without saying so
            g_app_launch_context_setenv(context.get(), tokenName, token.constData());
        else if (wantsToken(entry))
            g_app_launch_context_setenv(context.get(), "DESKTOP_STARTUP_ID", token.constData());
    }
    const bool namesFolder = !GLib::taken(g_desktop_app_info_get_string(entry, G_KEY_FILE_DESKTOP_KEY_PATH)).isEmpty();
    Surroundings surroundings{OwnUnit(entryPath), namesFolder ? QByteArray() : QFile::encodeName(QDir::homePath())};
    // Writing to a pipe of ours would end it, once nobody reads there any more.
    const auto flags = GSpawnFlags(G_SPAWN_SEARCH_PATH | G_SPAWN_STDOUT_TO_DEV_NULL | G_SPAWN_STDERR_TO_DEV_NULL);
    GError* error = nullptr;
    g_desktop_app_info_launch_uris_as_manager(
        entry, list, context.get(), flags, detach, &surroundings, nullptr, nullptr, &error);
    return error;
}

void startHandler(const Owned<GAppInfo>& handler, const QString& subject, const QStringList& addresses)
{
    if (!handler)
        throw ErrorWithReason(LaunchError::noApplication, {subject}, nothingOpensIt);
    Launch::desktopEntry(
        QFile::decodeName(g_desktop_app_info_get_filename(G_DESKTOP_APP_INFO(handler.get()))), addresses);
}

// For an empty file, which to GLib is of a kind of its own. Hardly any of KDE's programs names that.
Owned<GAppInfo> handlerByName(const QString& name)
{
    const QString known = GLib::taken(g_content_type_guess(name.toUtf8().constData(), nullptr, 0, nullptr));
    const QByteArray type = g_content_type_is_unknown(known.toUtf8().constData()) ? "text/plain" : known.toUtf8();
    Owned<GAppInfo> preferred = KdeChoice::forType(type.constData());
    return preferred ? std::move(preferred) : Owned<GAppInfo>(g_app_info_get_default_for_type(type.constData(), false));
}

void openFile(Owned<GFile> file, const QString& subject)
{
    const QString address = addressOf(file.get());
    auto findHandler = [file = std::move(file), subject] {
        const QFileInfo link(GLib::taken(g_file_get_path(file.get())));
        if (link.isSymLink() && !link.exists()) // to GLib this is a kind of file of its own, which nothing opens
            throw ErrorWithReason(LaunchError::failed, {subject}, u"It links to something that doesn’t exist."_s);
        GError* error = nullptr;
        Owned<GAppInfo> handler(g_file_query_default_handler(file.get(), nullptr, &error));
        if (!handler && link.isFile() && link.size() == 0)
            handler = handlerByName(link.fileName());
        if (!handler)
            fail(subject, error, link.isDir() ? u"No file manager is installed."_s : nothingOpensIt);
        g_clear_error(&error);
        if (Owned<GAppInfo> preferred = KdeChoice::forFile(file.get()))
            return preferred;
        return handler;
    };
    startHandler(askDisk(subject, std::move(findHandler)), subject, {address});
}

// The whole program where it has no such page.
QString settingsEntry(QLatin1StringView DesktopSettings::*page)
{
    const auto applications = InstalledApplications::all();
    for (const DesktopSettings& settings : settingsOfDesktops) {
        const auto program = InstalledApplications::find(settings.program, applications);
        if (program && program->isListed)
            return InstalledApplications::find(settings.*page, applications).value_or(*program).path;
    }
    throw ErrorWithReason(LaunchError::noApplication, {u"settings"_s}, u"No settings program was found."_s);
}

}

void Launch::desktopEntry(const QString& entryPath, const QStringList& addresses)
{
    const Owned<GDesktopAppInfo> entry = startableEntry(entryPath);
    if (!entry)
        throw ErrorWithReason(LaunchError::noApplication, {entryPath}, programIsMissing);
    GError* error = start(entry.get(), entryPath, addresses);
    if (error && g_desktop_app_info_get_boolean(entry.get(), G_KEY_FILE_DESKTOP_KEY_TERMINAL)) {
        g_clear_error(&error);
        const Owned<GDesktopAppInfo> inTerminal = entryInTerminal(entryPath);
        if (!inTerminal)
            throw ErrorWithReason(LaunchError::failed, {entryPath}, u"It needs a terminal, and none is installed."_s);
        error = start(inTerminal.get(), entryPath, addresses);
    }
    if (error)
        fail(entryPath, error);
}

void Launch::application(const QString& identifier, const QStringList& files)
{
    const auto application = InstalledApplications::find(identifier);
    if (!application)
        throw ErrorWithReason(LaunchError::noApplication, {identifier}, programIsMissing);
    QStringList addresses;
    for (const QString& path : files)
        addresses << addressOf(fileAt(path).get());
    desktopEntry(application->path, addresses);
}

void Launch::file(const QString& path) { openFile(fileAt(path), path); }

void Launch::address(const Address& address)
{
    // Errors are logged, and the rest of an address may hold a password or what the user searched for.
    const QString scheme = address.components().scheme.value_or(QString()).toLower();
    if (scheme == "file"_L1)
        return openFile(Owned<GFile>(g_file_new_for_uri(address.text().toUtf8().constData())), scheme);
    Owned<GAppInfo> handler(
        scheme.isEmpty() ? nullptr : g_app_info_get_default_for_uri_scheme(scheme.toUtf8().constData()));
    if (handler && !g_app_info_supports_uris(handler.get())) // it would start, and never hear of the address
        handler.reset();
    if (!handler && !scheme.isEmpty()) // which shows a slip, as in "htps:"
        throw ErrorWithReason(LaunchError::noApplication, {scheme},
            u"None of your applications opens addresses with “%1:”."_s.arg(scheme));
    startHandler(handler, scheme, {address.text()});
}

void Launch::defaultApplication(const QString& contentType)
{
    const Owned<GAppInfo> handler(g_app_info_get_default_for_type(contentType.toUtf8().constData(), false));
    // A calendar is a text too, but a text editor without a file is no calendar.
    const auto isMadeForIt = [&](GAppInfo* application) {
        GList* const made = g_app_info_get_recommended_for_type(contentType.toUtf8().constData());
        const auto release = qScopeGuard([made] { g_list_free_full(made, g_object_unref); });
        for (const GList* each = made; each; each = each->next) {
            if (g_app_info_equal(G_APP_INFO(each->data), application))
                return true;
        }
        return false;
    };
    if (!handler || !isMadeForIt(handler.get()))
        throw Error(LaunchError::noApplication, {contentType});
    startHandler(handler, contentType, {});
}

void Launch::desktopSettings() { desktopEntry(settingsEntry(&DesktopSettings::program)); }

void Launch::startupSettings() { desktopEntry(settingsEntry(&DesktopSettings::startupPage)); }
