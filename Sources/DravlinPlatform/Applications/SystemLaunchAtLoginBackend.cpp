#include "Applications/SystemLaunchAtLoginBackend.h"

#include "Applications/Launch.h"
#include "Base/Files.h"
#include "Base/UserFolders.h"
#include "GLib/Objects.h"
#include "System/Installation.h"

#include <QFileInfo>

#include <gio/gdesktopappinfo.h>

using namespace Qt::StringLiterals;

namespace {

using KeyFile = std::unique_ptr<GKeyFile, decltype(&g_key_file_unref)>;

constexpr char group[] = G_KEY_FILE_DESKTOP_GROUP;

KeyFile newKeyFile() { return {g_key_file_new(), g_key_file_unref}; }

QString entryPath()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/autostart/"_L1
        + UserFolders::dravlin + ".desktop"_L1;
}

// Desktops that keep the entry of a program that they no longer start write one of these.
bool isSwitchedOff(GKeyFile* entry)
{
    const auto isFalse = [entry](const char* key) {
        return g_key_file_has_key(entry, group, key, nullptr) && !g_key_file_get_boolean(entry, group, key, nullptr);
    };
    return g_key_file_get_boolean(entry, group, G_KEY_FILE_DESKTOP_KEY_HIDDEN, nullptr)
        || isFalse("X-GNOME-Autostart-enabled") || isFalse("X-MATE-Autostart-enabled");
}

// A command line has quotes of its own, and in it a "%" begins what the desktop fills in.
QString quoted(QString path)
{
    for (const QChar special : u"\\\"`$"_s)
        path.replace(special, u'\\' + QString(special));
    return u'"' + path.replace(u'%', "%%"_L1) + u'"';
}

}

LaunchAtLoginState SystemLaunchAtLoginBackend::status() const
{
    if (!QFileInfo::exists(entryPath()))
        return LaunchAtLoginState::disabled;
    const KeyFile entry = newKeyFile();
    if (!g_key_file_load_from_file(entry.get(), QFile::encodeName(entryPath()).constData(), G_KEY_FILE_NONE, nullptr))
        return LaunchAtLoginState::notFound;
    if (isSwitchedOff(entry.get()))
        return LaunchAtLoginState::requiresApproval;
    // There is none where the program is gone.
    const GLib::Owned<GDesktopAppInfo> application(g_desktop_app_info_new_from_keyfile(entry.get()));
    return application ? LaunchAtLoginState::enabled : LaunchAtLoginState::notFound;
}

void SystemLaunchAtLoginBackend::add()
{
    const QString program = Installation::running().programFile;
    const std::pair<const char*, QString> values[] = {
        {G_KEY_FILE_DESKTOP_KEY_TYPE, QString::fromLatin1(G_KEY_FILE_DESKTOP_TYPE_APPLICATION)},
        {G_KEY_FILE_DESKTOP_KEY_NAME, u"Dravlin"_s},
        {G_KEY_FILE_DESKTOP_KEY_ICON, UserFolders::dravlin},
        {G_KEY_FILE_DESKTOP_KEY_EXEC, quoted(program) + u' ' + atLoginFlag},
        {G_KEY_FILE_DESKTOP_KEY_TRY_EXEC, program},
    };
    const KeyFile entry = newKeyFile();
    for (const auto& [key, value] : values)
        g_key_file_set_string(entry.get(), group, key, value.toUtf8().constData());
    Files::createFolder(QFileInfo(entryPath()).path());
    Files::write(entryPath(), GLib::taken(g_key_file_to_data(entry.get(), nullptr, nullptr)).toUtf8());
}

void SystemLaunchAtLoginBackend::remove() { Files::remove(entryPath()); }

void SystemLaunchAtLoginBackend::openSystemSettings() { Launch::startupSettings(); }
