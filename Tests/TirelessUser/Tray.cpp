#include "Tray.h"

#include <QGuiApplication>
#include <QScreen>

using namespace Qt::StringLiterals;

namespace {

constexpr int size = 24;

}

Tray::Tray()
{
    m_program.start(u"trayer"_s,
        {u"--edge"_s, u"top"_s, u"--align"_s, u"right"_s, u"--widthtype"_s, u"request"_s, u"--heighttype"_s, u"pixel"_s,
            u"--height"_s, QString::number(size)});
    if (!m_program.waitForStarted())
        qFatal("There is no trayer to show Dravlin's icon");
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
