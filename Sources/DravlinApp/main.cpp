#include "Panel/LauncherPanel.h"
#include "Shell/Palette.h"
#include "TerminationSignals.h"

#include <QApplication>

using namespace Qt::StringLiterals;

int main(int argumentCount, char** arguments)
{
    // Keys, pasting and windows go through X11, also on a Wayland desktop.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "xcb");

    QApplication application(argumentCount, arguments);
    application.setApplicationName(u"Dravlin"_s);
    application.setDesktopFileName(u"com.quenzel.dravlin"_s);
    const ColorScheme scheme = schemeOf(application.palette()); // before our style brings its own colours
    application.setStyle(u"Fusion"_s);
    application.setPalette(dravlinPalette(scheme));
    QFont font = application.font();
    font.setFamilies({u"Inter"_s, font.family()});
    application.setFont(font);
    quitOnTerminationSignals();

    LauncherPanel panel;
    panel.show();
    return application.exec();
}
