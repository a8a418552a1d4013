#include "System/PlasmaInputMethod.h"

#include "System/CurrentDesktop.h"
#include "Wayland/WaylandDesktop.h"

#include <QSettings>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

QString plasmaInputMethod()
{
    if (!isWaylandDesktop() || !isDesktop("KDE"_L1))
        return {};
    // The user's own file comes first, and those for all users may have more.
    for (const QString& path : QStandardPaths::locateAll(QStandardPaths::GenericConfigLocation, u"kwinrc"_s)) {
        const QSettings settings(path, QSettings::IniFormat);
        for (const auto key : {"Wayland/InputMethod[$e]"_L1, "Wayland/InputMethod"_L1}) {
            if (const QVariant value = settings.value(key); value.isValid())
                return value.toString();
        }
    }
    return {};
}
