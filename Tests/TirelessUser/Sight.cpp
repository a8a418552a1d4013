#include "Sight.h"

#include "Desktop/AccessibleElements.h"
#include "X11/DesktopError.h"

#include <algorithm>

namespace {

using Element = AccessibleElements::Element;

constexpr const char* accessible = "org.a11y.atspi.Accessible";
constexpr const char* component = "org.a11y.atspi.Component";
constexpr const char* text = "org.a11y.atspi.Text";
constexpr quint32 active = 1U << 1; // the state of the window that has the keyboard

const SeenControl* found(const QList<SeenControl>& controls, const auto& isWanted)
{
    const auto control = std::ranges::find_if(controls, isWanted);
    return control == controls.end() ? nullptr : &*control;
}

class Look {
public:
    explicit Look(qint64 processID) : m_elements(std::chrono::seconds(1))
    {
        for (const Element& application : m_elements.applications(processID)) {
            for (const Element& window : m_elements.children(application)) {
                if (m_elements.stateOf(window) & active) {
                    m_seen.emplace().title = nameOf(window);
                    lookInto(window);
                }
            }
        }
    }

    const std::optional<SeenWindow>& seen() const { return m_seen; }

private:
    void lookInto(const Element& element)
    {
        for (const Element& child : m_elements.children(element)) {
            const quint32 state = m_elements.stateOf(child);
            if (!(state & AccessibleElements::showing))
                continue;
            SeenControl& control = m_seen->controls.emplaceBack();
            control.role = int(m_elements.firstOf<quint32>(m_elements.call(child, accessible, "GetRole", "(u)"), "u"));
            control.name = nameOf(child);
            if (control.isField())
                control.text = textOf(child);
            control.isCurrent = (state & AccessibleElements::focused) != 0;
            control.place = placeOf(child);
            lookInto(child);
        }
    }

    QString nameOf(const Element& element)
    {
        const auto reply = m_elements.call(
            element, "org.freedesktop.DBus.Properties", "Get", "(v)", g_variant_new("(ss)", accessible, "Name"));
        const GLib::Owned<GVariant> name(AccessibleElements::firstOf<GVariant*>(reply, "v"));
        return QString::fromUtf8(g_variant_get_string(name.get(), nullptr));
    }

    QString textOf(const Element& element)
    {
        constexpr int toItsEnd = -1;
        const auto reply = m_elements.call(element, text, "GetText", "(s)", g_variant_new("(ii)", 0, toItsEnd));
        return QString::fromUtf8(AccessibleElements::firstOf<const char*>(reply, "&s"));
    }

    QRect placeOf(const Element& element)
    {
        constexpr quint32 onScreen = 0;
        const auto reply =
            m_elements.call(element, component, "GetExtents", "((iiii))", g_variant_new("(u)", onScreen));
        int left = 0, top = 0, width = 0, height = 0;
        g_variant_get(reply.get(), "((iiii))", &left, &top, &width, &height);
        return {left, top, width, height};
    }

    AccessibleElements m_elements;
    std::optional<SeenWindow> m_seen;
};

}

const SeenControl* SeenWindow::currentField() const
{
    return found(controls, [](const SeenControl& control) { return control.isField() && control.isCurrent; });
}

const SeenControl* SeenWindow::currentRow() const
{
    return found(
        controls, [](const SeenControl& control) { return control.role == SeenControl::row && control.isCurrent; });
}

const SeenControl* SeenWindow::named(const QString& name) const
{
    return found(controls, [&](const SeenControl& control) { return control.name == name; });
}

std::optional<SeenWindow> look(qint64 processID)
{
    try {
        return Look(processID).seen();
    } catch (const Error<DesktopError>&) {
        return std::nullopt;
    }
}

bool answers(qint64 processID)
{
    try {
        AccessibleElements elements{std::chrono::seconds(1)};
        const QList<Element> applications = elements.applications(processID);
        return !applications.isEmpty() && !elements.children(applications.first()).isEmpty();
    } catch (const Error<DesktopError>&) {
        return false;
    }
}
