#include "Applications/SystemLaunchAtLoginBackend.h"
#include "Desktop/DesktopAppearance.h"
#include "Desktop/PlasmaScale.h"
#include "Look/Alert.h"
#include "Look/Fingers.h"
#include "Look/Style/Style.h"
#include "Look/Windows.h"
#include "Shell/ApplicationDelegate.h"
#include "Shell/CommandLine.h"
#include "Shell/OpenServices.h"
#include "Shell/SingleInstance.h"
#include "System/CurrentDesktop.h"
#include "System/PlasmaInputMethod.h"
#include "System/TerminationSignals.h"
#include "System/UnusedMemory.h"
#include "Wayland/WaylandDesktop.h"

#include <QApplication>
#include <QClipboard>
#include <QImageReader>
#include <QSessionManager>

#include <fontconfig/fontconfig.h>

#include <future>

#include <unistd.h>

using namespace Qt::StringLiterals;

int main(int argumentCount, char** arguments)
{
    keepLargeBlocksApart();
    constexpr int largestPicture = 256; // MiB; a screenshot of several displays needs more than Qt allows
    QImageReader::setAllocationLimit(largestPicture);
    QStringList texts;
    for (int index = 0; index < argumentCount; ++index)
        texts.append(QString::fromLocal8Bit(arguments[index]));
    if (const auto status = CommandLine::run(texts))
        return *status;

    SingleInstance instance;
    using Start = ApplicationDelegate::Start;
    const Start start = texts.contains(SystemLaunchAtLoginBackend::atLoginFlag) ? Start::atLogin : Start::byUser;
    QString whereItRuns; // in place of this one
    if (!instance.isFirst()) {
        const QCoreApplication application(argumentCount, arguments); // all that it takes to wake the other
        if (start == Start::byUser) {
            instance.wakeFirst();
            whereItRuns = instance.sentenceOnOtherDisplay();
        }
        if (whereItRuns.isEmpty())
            return EXIT_SUCCESS;
    }

    // Keys, pasting and windows go through X11, also on a Wayland desktop. Told through the environment, the
    // applications that Dravlin opens would do the same.
    char platformOption[] = "-platform", platform[] = "xcb";
    // Not the desktop's plug-in for Qt, which QT_QPA_PLATFORMTHEME may name, too. With GTK's, Return would press
    // whatever has the keyboard, and KDE's and LXQt's put their own style and fonts in the place of ours when the user
    // chooses others. What users set reaches Dravlin through dress().
    char themeOption[] = "-platformtheme", theme[] = "generic";
    QApplication::setDesktopSettingsAware(false);
    char* qtArguments[] = {arguments[0], platformOption, platform, themeOption, theme, nullptr};
    int qtArgumentCount = 5;
    // A screen reader may be switched on later, and Qt looks only once. While none listens, Qt tells it nothing.
    qputenv("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1");
    constexpr const char* scale = "QT_SCALE_FACTOR";
    const bool choosesScale = !qEnvironmentVariableIsSet(scale);
    if (choosesScale)
        qputenv(scale, QByteArray::number(DesktopAppearance::additionalScale()));
    // On Wayland, Plasma's session manager ends its programs before the user can call the logout off.
    if (isWaylandDesktop() && isDesktop("KDE"_L1))
        QApplication::setAttribute(Qt::AA_DisableSessionManager);
    // Fcitx asks its users to leave this unset on Plasma, where only native programs can do without.
    constexpr const char* inputMethod = "QT_IM_MODULE";
    const bool choosesInputMethod =
        !qEnvironmentVariableIsSet(inputMethod) && plasmaInputMethod().contains("fcitx"_L1, Qt::CaseInsensitive);
    if (choosesInputMethod)
        qputenv(inputMethod, "fcitx");
    QApplication application(qtArgumentCount, qtArguments);
    // The applications that Dravlin opens have their own ways.
    if (choosesScale)
        qunsetenv(scale);
    if (choosesInputMethod)
        qunsetenv(inputMethod);
    application.setApplicationName(u"Dravlin"_s);
    application.setDesktopFileName(u"com.quenzel.dravlin"_s);
    application.setQuitOnLastWindowClosed(false);
    quitOnTerminationSignals();
    // Else Qt offers it to a clipboard manager, which only takes copies, and waits five seconds for one that hangs.
    QObject::connect(&application, &QCoreApplication::aboutToQuit, [clipboard = QGuiApplication::clipboard()] {
        if (clipboard->ownsSelection()) // else another program would lose its own
            clipboard->clear(QClipboard::Selection);
    });
    followFingers(application);
    // It starts at login by an entry of its own, and then without a window.
    QObject::connect(&application, &QGuiApplication::saveStateRequest,
        [](QSessionManager& session) { session.setRestartHint(QSessionManager::RestartNever); });

    if (!whereItRuns.isEmpty()) {
        dress(application);
        Alert::open(nullptr,
            {.kind = Alert::Kind::information,
                .title = u"Already Running"_s,
                .text = whereItRuns,
                .cancelled = QCoreApplication::quit});
        return application.exec();
    }

    followScale();
    if (choosesScale)
        followPlasmaScale();
    instance.listen();
    auto fonts = std::async(std::launch::async, FcInit); // not before Qt has set the locale
    const auto dressOnceTheyAreRead = [&] {
        fonts.wait();
        dress(application);
    };
    ApplicationDelegate dravlin(openServices(dressOnceTheyAreRead), start);
    QObject::connect(&instance, &SingleInstance::startedAgain, &application, [&dravlin] { dravlin.startAgain(); });
    if (texts.contains(u"--launcher"_s)) // from DravlinWaker
        dravlin.startAgain();
    // When the X server goes away, Qt calls exit(), which would destroy what the threads are using.
    std::atexit([] {
        if (QCoreApplication::instance())
            ::_exit(EXIT_FAILURE);
    });
    return application.exec();
}
