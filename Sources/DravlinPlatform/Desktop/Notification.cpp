#include "Desktop/Notification.h"

#include "Background/Background.h"
#include "Background/DetachedCall.h"
#include "Base/UserFolders.h"
#include "GLib/Objects.h"

namespace {

bool notify(const QString& message, std::chrono::milliseconds patience)
{
    const auto bus = GLib::sessionBus();
    if (!bus)
        return false;
    constexpr GVariantBuilder* none = nullptr;
    const QByteArray body = message.toHtmlEscaped().toUtf8(); // most desktops know a few tags
    const GLib::Owned<GVariant> answer(g_dbus_connection_call_sync(bus.get(), "org.freedesktop.Notifications",
        "/org/freedesktop/Notifications", "org.freedesktop.Notifications", "Notify",
        g_variant_new("(susssasa{sv}i)", "Dravlin", guint32(0), UserFolders::dravlin.toUtf8().constData(), "Dravlin",
            body.constData(), none, none, gint32(-1)),
        nullptr, G_DBUS_CALL_FLAGS_NONE, int(patience.count()), nullptr, nullptr));
    return answer != nullptr;
}

}

bool Notification::show(const QString& message, std::chrono::milliseconds patience)
{
    auto isShown = outcomeUnlessStopped([=] { return notify(message, patience); }, Background::quitting());
    return isShown && isShown->get();
}
