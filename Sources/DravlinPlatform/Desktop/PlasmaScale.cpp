#include "Desktop/PlasmaScale.h"

#include "System/CurrentDesktop.h"
#include "Wayland/WaylandDesktop.h"
#include "X11/KeptConnection.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <QLibraryInfo>
#include <QRegularExpression>
#include <QScreen>
#include <QVersionNumber>
#include <QWindow>

#include <dlfcn.h>

using namespace Qt::StringLiterals;

namespace {

// None where Plasma hasn't told any.
std::optional<double> toldScale()
try {
    static const QRegularExpression resolution(u"^Xft\\.dpi:\\s*(\\d+)"_s, QRegularExpression::MultilineOption);
    constexpr double unscaled = 96;
    const X11::KeptConnection connection;
    const QByteArray told = connection->property(connection->root(), "RESOURCE_MANAGER");
    const QRegularExpressionMatch found = resolution.match(QString::fromLatin1(told));
    return found.hasMatch() ? std::optional(std::max(found.captured(1).toInt() / unscaled, 1.0)) : std::nullopt;
} catch (const Error<DesktopError>&) {
    return std::nullopt;
}

// Qt keeps these for its own parts, and offers no other way. With a version that lacks them, all stays as large as it
// was at the start.
template <typename Function>
Function* partOfQt(const char* name)
{
    return reinterpret_cast<Function*>(::dlsym(RTLD_DEFAULT, name));
}

// Plasma has enlarged it by now, which Qt took for more room.
void takeSizeFromDesktop(QWindow& window)
{
    Q_EMIT window.screenChanged(window.screen()); // Qt then looks again
    const QSize size = window.size();
    window.resize(size + QSize(1, 1)); // Plasma passes on only what is new to it
    window.resize(size);
}

class Watch : public QObject, public QAbstractNativeEventFilter {
public:
    Watch() : QObject(qGuiApp) { }

    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override
    {
        const auto* const change = static_cast<const xcb_property_notify_event_t*>(message);
        if (change->response_type != XCB_PROPERTY_NOTIFY)
            return false;
        if (change->atom == XCB_ATOM_RESOURCE_MANAGER)
            QMetaObject::invokeMethod(this, &Watch::follow, Qt::QueuedConnection);
        return m_crashesQt && change->atom == m_settings;
    }

private:
    void follow()
    {
        static auto* const setFactor = partOfQt<void(double)>("_ZN15QHighDpiScaling15setGlobalFactorEd");
        static auto* const renewRatio = partOfQt<void(QWindow*)>( // since Qt 6.6, where each window keeps its own
            "_ZN22QWindowSystemInterface35handleWindowDevicePixelRatioChangedINS_19SynchronousDeliveryEEEvP7QWindow");
        const std::optional<double> told = toldScale();
        if (!told || !setFactor)
            return;
        setFactor(*told / m_first);
        for (QWindow* const window : QGuiApplication::allWindows()) {
            if (renewRatio)
                renewRatio(window);
            if (window->isVisible() && (window->type() == Qt::Popup || window->type() == Qt::ToolTip))
                window->close(); // Plasma leaves the size of menus and tips alone, and they would be cut off
            else if (window->isVisible())
                takeSizeFromDesktop(*window);
        }
        for (QScreen* const screen : QGuiApplication::screens())
            Q_EMIT screen->geometryChanged(screen->geometry()); // Qt 6.4 tells nobody
    }

    // Plasma tells these anew with each scale. Qt 6.4 then passes them on to displays that are gone, and crashes.
    const xcb_atom_t m_settings = X11::KeptConnection()->atom("_XSETTINGS_SETTINGS");
    const bool m_crashesQt = QLibraryInfo::version() < QVersionNumber(6, 8);
    const double m_first = qGuiApp->devicePixelRatio(); // by which Qt goes on multiplying
};

}

void followPlasmaScale()
try {
    if (isWaylandDesktop() && isDesktop("KDE"_L1))
        qGuiApp->installNativeEventFilter(new Watch);
} catch (const Error<DesktopError>& error) {
    qWarning("Another scale takes effect at the next start: %s", error.what());
}
