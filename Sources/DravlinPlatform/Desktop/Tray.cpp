#include "Desktop/Tray.h"

#include "Background/Background.h"
#include "Background/Pause.h"
#include "GLib/SessionService.h"

#include <QObject>

namespace {

constexpr const char* tray = "org.kde.StatusNotifierWatcher"; // on other desktops, too

// KDE takes the name a moment before anybody answers.
void awaitAnswer(std::stop_token stop)
{
    const auto answers = [] {
        return GLib::askSessionService(tray, "/StatusNotifierWatcher", "org.freedesktop.DBus.Properties", "Get",
                   g_variant_new("(ss)", tray, "IsStatusNotifierHostRegistered"))
            != nullptr;
    };
    while (!answers() && pause(std::chrono::milliseconds(50), stop)) { }
}

class Watch : public QObject {
public:
    Watch(QObject& object, const std::function<void()>& act) : QObject(&object), m_act(act)
    {
        const auto begins = [](GDBusConnection*, const char*, const char*, gpointer self) {
            auto& watch = *static_cast<Watch*>(self);
            const auto goOn = [&watch](std::future<void>) { watch.m_act(); };
            watch.m_beginning = Background::run(&watch, Background::Kind::longWait, awaitAnswer, goOn);
        };
        const auto isMissing = [](GDBusConnection*, const char*, gpointer self) {
            auto& watch = *static_cast<Watch*>(self);
            watch.m_beginning = {};
            watch.m_act();
        };
        m_identifier =
            g_bus_watch_name(G_BUS_TYPE_SESSION, tray, G_BUS_NAME_WATCHER_FLAGS_NONE, begins, isMissing, this, nullptr);
    }
    ~Watch() override { g_bus_unwatch_name(m_identifier); }

private:
    const std::function<void()> m_act;
    guint m_identifier = 0;
    Background::Task m_beginning;
};

}

void whenTrayChanges(QObject& object, const std::function<void()>& act) { new Watch(object, act); }
