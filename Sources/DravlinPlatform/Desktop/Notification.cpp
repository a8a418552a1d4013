#include "Desktop/Notification.h"

#include "Background/Background.h"
#include "Background/DetachedCall.h"
#include "Base/UserFolders.h"
#include "GLib/Objects.h"

namespace {

bool notify(const QString& message)
{
    const auto bus = GLib::sessionBus();
    if (!bus)
        return false;
    constexpr int patienceInMilliseconds = 1'000;
    constexpr GVariantBuilder* none = nullptr;
    const QByteArray body = message.toHtmlEscaped().toUtf8(); // most desktops know a few tags
    const GLib::Owned<GVariant> answer(g_dbus_connection_call_sync(bus.get(), "org.freedesktop.Notifications",
        "/org/freedesktop/Notifications", "org.freedesktop.Notifications", "Notify",
        g_variant_new("(susssasa{sv}i)", "Dravlin", guint32(0), UserFolders::dravlin.toUtf8().constData(), "Dravlin",
            body.constData(), none, none, gint32(-1)),
        nullptr, G_DBUS_CALL_FLAGS_NONE, patienceInMilliseconds, nullptr, nullptr));
    return answer != nullptr;
}

}

bool Notification::show(const QString& message)
{
    auto isShown = outcomeUnlessStopped([message] { return notify(message); }, Background::quitting());
    return isShown && isShown->get();
}
