#pragma once

#include "GLib/Objects.h"

#include <QByteArray>
#include <QDeadlineTimer>
#include <QList>

#include <chrono>
#include <optional>

// The windows of running programs as these describe them to screen readers, element by element. Its calls throw
// DesktopError::noAnswer when they are refused or late.
class AccessibleElements {
public:
    using Value = GLib::Owned<GVariant>;

    struct Element {
        QByteArray program;
        QByteArray path;

        bool operator==(const Element&) const = default;
    };

    enum State : quint32 {
        editable = 1U << 7,
        focused = 1U << 12,
        showing = 1U << 25,
        visible = 1U << 30,
        managesDescendants = 1U << 31
    };

    // For all calls together.
    explicit AccessibleElements(std::chrono::milliseconds patience);
    // Over a connection that is there already.
    AccessibleElements(std::chrono::milliseconds patience, GDBusConnection* bus);

    GDBusConnection* bus() const { return m_bus.get(); }

    QList<Element> applications(qint64 processID);
    QList<Element> children(const Element& element);
    std::optional<Element> focusedIn(const Element& application); // or in a part of it
    quint32 stateOf(const Element& element);
    bool isTerminal(const Element& element);
    qint64 processOf(const Element& element);

    Value call(const Element& element, const char* interface, const char* method, const char* replyType,
        GVariant* arguments = nullptr);

    // A text lives as long as the value that holds it.
    template <typename Type>
    static Type firstOf(const Value& values, const char* format)
    {
        Type first{};
        g_variant_get_child(values.get(), 0, format, &first);
        return first;
    }

private:
    const QDeadlineTimer m_deadline;
    GLib::Owned<GDBusConnection> m_bus;
};
