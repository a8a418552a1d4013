#include "Desktop/AccessibilityBus.h"

#include "GLib/Objects.h"
#include "X11/DesktopError.h"

#include <QDeadlineTimer>
#include <QList>

namespace {

using Value = GLib::Owned<GVariant>;

struct Element {
    QByteArray program;
    QByteArray path;
};

enum State : quint32 { focused = 1U << 12, showing = 1U << 25, managesDescendants = 1U << 31 };

constexpr const char* accessibleInterface = "org.a11y.atspi.Accessible";
constexpr const char* textInterface = "org.a11y.atspi.Text";

// Calls throw noAnswer when they are refused or late.
class Conversation {
public:
    explicit Conversation(std::chrono::milliseconds patience) : m_deadline(patience), m_bus(GLib::sessionBus())
    {
        const Value reply = call({"org.a11y.Bus", "/org/a11y/bus"}, "org.a11y.Bus", "GetAddress", "(s)");
        const auto flags = GDBusConnectionFlags(
            G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT | G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
        m_bus.reset(g_dbus_connection_new_for_address_sync(
            firstOf<const char*>(reply, "&s"), flags, nullptr, nullptr, nullptr));
    }

    std::optional<QString> selectedText(qint64 processID)
    {
        for (const Element& application : children({"org.a11y.atspi.Registry", "/org/a11y/atspi/accessible/root"})) {
            if (processOf(application) != processID)
                continue;
            if (const auto element = focusedElement(application))
                return selectionIn(*element);
        }
        return std::nullopt;
    }

private:
    std::optional<Element> focusedElement(const Element& application)
    {
        QList<Element> open = children(application);
        while (!open.isEmpty()) {
            const Element element = open.takeLast();
            const quint32 state = stateOf(element);
            if (state & focused)
                return element;
            if ((state & showing) && !(state & managesDescendants)) // a table can have millions of cells
                open += children(element);
        }
        return std::nullopt;
    }

    std::optional<QString> selectionIn(const Element& element)
    {
        if (firstOf<qint32>(call(element, textInterface, "GetNSelections", "(i)"), "i") <= 0)
            return QString();
        const Value range = call(element, textInterface, "GetSelection", "(ii)", g_variant_new("(i)", 0));
        const QString text =
            QString::fromUtf8(firstOf<const char*>(call(element, textInterface, "GetText", "(s)", range.get()), "&s"));
        // A web page gives one such sign for each paragraph or link, in place of its words.
        return text.contains(QChar::ObjectReplacementCharacter) ? std::nullopt : std::optional(text);
    }

    qint64 processOf(const Element& element)
    {
        const Value reply = call({"org.freedesktop.DBus", "/org/freedesktop/DBus"}, "org.freedesktop.DBus",
            "GetConnectionUnixProcessID", "(u)", g_variant_new("(s)", element.program.constData()));
        return firstOf<quint32>(reply, "u");
    }

    quint32 stateOf(const Element& element)
    {
        const Value reply = call(element, accessibleInterface, "GetState", "(au)");
        const Value words(g_variant_get_child_value(reply.get(), 0));
        return g_variant_n_children(words.get()) == 0 ? 0 : firstOf<quint32>(words, "u");
    }

    QList<Element> children(const Element& element)
    {
        const Value reply = call(element, accessibleInterface, "GetChildren", "(a(so))");
        const Value list(g_variant_get_child_value(reply.get(), 0));
        QList<Element> found;
        for (std::size_t index = 0; index < g_variant_n_children(list.get()); ++index) {
            const char* program = nullptr;
            const char* path = nullptr;
            g_variant_get_child(list.get(), index, "(&s&o)", &program, &path);
            if (g_dbus_is_name(program))
                found.append(Element{program, path});
        }
        return found;
    }

    Value call(const Element& element, const char* interface, const char* method, const char* replyType,
        GVariant* arguments = nullptr)
    {
        const Value held(arguments ? g_variant_ref_sink(arguments) : nullptr);
        Value reply;
        if (m_bus && !m_deadline.hasExpired()) {
            reply.reset(g_dbus_connection_call_sync(m_bus.get(), element.program.constData(), element.path.constData(),
                interface, method, arguments, G_VARIANT_TYPE(replyType), G_DBUS_CALL_FLAGS_NO_AUTO_START,
                std::max(int(m_deadline.remainingTime()), 1), nullptr, nullptr));
        }
        if (!reply)
            throw Error(DesktopError::noAnswer);
        return reply;
    }

    // A text lives as long as the value that holds it.
    template <typename Type>
    static Type firstOf(const Value& values, const char* format)
    {
        Type first{};
        g_variant_get_child(values.get(), 0, format, &first);
        return first;
    }

    const QDeadlineTimer m_deadline;
    GLib::Owned<GDBusConnection> m_bus;
};

}

std::optional<QString> AccessibilityBus::selectedText(qint64 processID, std::chrono::milliseconds patience)
{
    try {
        return Conversation(patience).selectedText(processID);
    } catch (const Error<DesktopError>&) {
        return std::nullopt;
    }
}
