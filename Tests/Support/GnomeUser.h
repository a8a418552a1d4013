#pragma once

#include "Desktop/AccessibleElements.h"
#include "Support/Programs.h"
#include "X11/DesktopError.h"

#include <QThread>

// Works on GNOME's Wayland desktop. The keys belong to a keyboard of its shell, and take the way of a real one's.
class GnomeUser {
public:
    GnomeUser() { ask("globalThis.keyboard = globalThis.keyboard || " + newDevice("KEYBOARD") + "; 0"); }

    // A whole desktop takes its time on a busy machine, and so does each look.
    template <typename Condition>
    static bool soon(Condition condition)
    {
        const QDeadlineTimer patience(std::chrono::seconds(40));
        bool isSo = false;
        while (!isSo && !patience.hasExpired())
            comesTrue([&] { return (isSo = condition()) || patience.hasExpired(); });
        return isSo;
    }

    // By Clutter's names, such as "Control_L" and "s". They go up again in the opposite order.
    void press(const QByteArrayList& keys) { hold(keys), letGo(keys); }
    void hold(const QByteArrayList& keys)
    {
        for (const QByteArray& key : keys)
            send("Clutter.KEY_" + key, "PRESSED");
    }
    void letGo(const QByteArrayList& keys)
    {
        for (auto key = keys.crbegin(); key != keys.crend(); ++key)
            send("Clutter.KEY_" + *key, "RELEASED");
    }
    void type(const QByteArray& text)
    {
        for (const char character : text) {
            const QByteArray key = "Clutter.unicode_to_keysym(" + QByteArray::number(character) + ')';
            send(key, "PRESSED");
            send(key, "RELEASED");
        }
    }

    void pointTo(QPoint place)
    {
        ask("globalThis.pointer = globalThis.pointer || " + newDevice("POINTER")
            + "; pointer.notify_absolute_motion(imports.gi.Clutter.CURRENT_TIME, " + QByteArray::number(place.x())
            + ", " + QByteArray::number(place.y()) + ")");
    }

    // Of the window that has the keyboard. "null" where none has it, as in the overview.
    QByteArray titleInFront()
    {
        return ask("Main.overview.visible ? null : global.display.focus_window?.title ?? null");
    }
    testing::AssertionResult hasInFront(const QByteArray& title)
    {
        if (soon([&] { return titleInFront().contains(title); }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "in front is " << titleInFront().toStdString();
    }

    // In the field that has the keyboard, as its program tells it to screen readers. Null without such a field.
    QByteArray textInFront()
    {
        try {
            AccessibleElements elements(std::chrono::seconds(1));
            for (const auto& program :
                elements.applications(ask("global.display.focus_window?.get_pid() ?? 0").toInt())) {
                const auto field = elements.focusedIn(program);
                if (!field)
                    continue;
                const auto text =
                    elements.call(*field, "org.a11y.atspi.Text", "GetText", "(s)", g_variant_new("(ii)", 0, -1));
                return AccessibleElements::firstOf<const char*>(text, "&s");
            }
        } catch (const Error<DesktopError>&) { // it is busy, or has just closed
        }
        return {};
    }

    testing::AssertionResult seesText(const QByteArray& text)
    {
        QByteArray seen;
        if (soon([&] { return (seen = textInFront()) == text; }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "there stands: " << seen.toStdString();
    }

    // What this code gives inside the shell, as JSON.
    QByteArray ask(const QByteArray& code)
    {
        const GLib::Owned<GVariant> answer(g_dbus_connection_call_sync(m_bus.get(), "org.gnome.Shell",
            "/org/gnome/Shell", "org.gnome.Shell", "Eval", g_variant_new("(s)", code.constData()),
            G_VARIANT_TYPE("(bs)"), G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr));
        gboolean isDone = false;
        const char* result = "GNOME Shell doesn't answer";
        if (answer)
            g_variant_get(answer.get(), "(b&s)", &isDone, &result);
        EXPECT_TRUE(isDone) << result;
        return result;
    }

private:
    static QByteArray newDevice(const QByteArray& kind)
    {
        return "(global.stage.context?.get_backend() ?? imports.gi.Clutter.get_default_backend()).get_default_seat()"
               ".create_virtual_device(imports.gi.Clutter.InputDeviceType."
            + kind + "_DEVICE)";
    }

    void send(const QByteArray& key, const QByteArray& state)
    {
        ask("{ const {Clutter} = imports.gi; keyboard.notify_keyval(Clutter.CURRENT_TIME, " + key
            + ", Clutter.KeyState." + state + "); }");
        QThread::msleep(10); // a hand isn't faster, and ibus may swap what comes at once
    }

    const GLib::Owned<GDBusConnection> m_bus = GLib::sessionBus();
};
