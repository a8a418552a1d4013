#include "Tray.h"

#include <QGuiApplication>
#include <QScreen>

using namespace Qt::StringLiterals;

namespace {

constexpr int size = 24;

constexpr auto settings = R"(
panel_items = S
panel_position = top right horizontal
panel_size = 24 24
strut_policy = none
systray_icon_size = 24
)";

}

Tray::Tray()
{
    if (!m_settings.open() || m_settings.write(settings) < 0 || !m_settings.flush())
        qFatal("The tray has no settings");
    m_program.start(u"tint2"_s, {u"-c"_s, m_settings.fileName()});
    if (!m_program.waitForStarted())
        qFatal("There is no tint2 to show Dravlin's icon");
}

Tray::~Tray()
{
    m_program.terminate();
    m_program.waitForFinished();
}

SeenControl Tray::icon()
{
    const QRect screen = QGuiApplication::primaryScreen()->geometry();
    return {.role = SeenControl::button,
        .name = u"the icon in the tray"_s,
        .place = {screen.width() - size, 0, size, size}};
}
