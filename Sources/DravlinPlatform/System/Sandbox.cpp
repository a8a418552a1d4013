#include "System/Sandbox.h"

#include "Base/Files.h"
#include "Json/JsonCoding.h"

#include <QSettings>
#include <QStandardPaths>

#include <filesystem>

using namespace Qt::StringLiterals;

namespace {

struct Instance {
    qint64 processID = 0;

    static constexpr auto jsonFields() { return std::tuple(Json::Field("child-pid", &Instance::processID)); }
};

// It stands at the root of what the process sees.
QString information(qint64 processID, const QString& key)
{
    const QString path = u"/proc/%1/root/.flatpak-info"_s.arg(processID);
    return QSettings(path, QSettings::IniFormat).value(key).toString();
}

}

QString Sandbox::application(qint64 processID) { return information(processID, u"Application/name"_s); }

bool Sandbox::hides(const QByteArray& path, qint64 processID)
try {
    const QString name = information(processID, u"Instance/instance-id"_s);
    if (name.isEmpty())
        return false;
    // The process may only hand on to a bus what the program says. Then it sees all files itself.
    constexpr qint64 longestDescription = 64 * 1024;
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/.flatpak/"_L1 + name;
    const auto instance = Json::decode<Instance>(Files::read(folder + "/bwrapinfo.json"_L1, longestDescription));
    const std::string seen = "/proc/" + std::to_string(instance.processID) + "/root" + path.toStdString();
    std::error_code error;
    return !std::filesystem::equivalent(path.toStdString(), seen, error);
} catch (const AnyError&) { // it has just ended
    return true;
}
