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
constexpr quint32 editable = 1U << 7;
constexpr quint32 ticked = 1U << 4;

const SeenControl* found(const QList<SeenControl>& controls, const auto& isWanted)
{
    const auto control = std::ranges::find_if(controls, isWanted);
    return control == controls.end() ? nullptr : &*control;
}

class Look {
public:
    explicit Look(qint64 processID) : m_elements(std::chrono::seconds(5)), m_processID(processID) { }

    std::optional<SeenWindow> windowInFront()
    {
        const QList<Element> windows = windowsWith(active);
        if (windows.isEmpty())
            return std::nullopt;
        return withoutControls(windows.first());
    }

    std::optional<SeenWindow> windowWithControls()
    {
        const QList<Element> windows = windowsWith(active);
        if (windows.isEmpty())
            return std::nullopt;
        SeenWindow seen = withoutControls(windows.first());
        lookInto(windows.first(), placeOf(windows.first()), seen.controls);
        return seen;
    }

    QStringList titlesOnScreen()
    {
        QStringList titles;
        for (const Element& window : windowsWith(AccessibleElements::showing))
            titles.append(nameOf(window));
        return titles;
    }

private:
    SeenWindow withoutControls(const Element& window)
    {
        return {nameOf(window), roleOf(window) == SeenControl::dialog};
    }

    QList<Element> windowsWith(quint32 state)
    {
        QList<Element> found;
        for (const Element& application : m_elements.applications(m_processID)) {
            for (const Element& window : m_elements.children(application)) {
                if (m_elements.stateOf(window) & state)
                    found.append(window);
            }
        }
        return found;
    }

    void lookInto(const Element& element, const QRect& sight, QList<SeenControl>& controls)
    {
        for (const Element& child : m_elements.children(element)) {
            const quint32 state = m_elements.stateOf(child);
            if (!(state & AccessibleElements::showing))
                continue;
            const QRect place = placeOf(child);
            if (!place.intersects(sight)) // scrolled away
                continue;
            SeenControl control;
            control.role = roleOf(child);
            control.name = nameOf(child);
            if (control.isField())
                control.text = textOf(child);
            else if (control.role == SeenControl::checkBox && (state & ticked))
                control.text = QStringLiteral("yes");
            control.isEditable = (state & editable) != 0;
            control.isCurrent = (state & AccessibleElements::focused) != 0;
            control.place = place;
            if (sight.contains(place)) // a part could be covered
                controls.append(control);
            lookInto(child, place.intersected(sight), controls);
        }
    }

    int roleOf(const Element& element)
    {
        return int(m_elements.firstOf<quint32>(m_elements.call(element, accessible, "GetRole", "(u)"), "u"));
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
    const qint64 m_processID;
};

auto seenBy(qint64 processID, auto what)
{
    for (int attempt = 0; attempt < 3; ++attempt) {
        try {
            Look look(processID);
            return std::invoke(what, look);
        } catch (const Error<DesktopError>&) {
            // Something has closed under their eyes.
        }
    }
    return std::invoke_result_t<decltype(what), Look&>();
}

}

const SeenControl* SeenWindow::currentField() const
{
    return found(controls, [](const SeenControl& control) { return control.isEditable && control.isCurrent; });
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

std::optional<SeenWindow> look(qint64 processID) { return seenBy(processID, &Look::windowWithControls); }

std::optional<SeenWindow> windowInFront(qint64 processID) { return seenBy(processID, &Look::windowInFront); }

QStringList titlesOnScreen(qint64 processID) { return seenBy(processID, &Look::titlesOnScreen); }

const SeenControl* SeenWindow::field(const QString& name) const
{
    return found(controls, [&](const SeenControl& control) {
        return control.name == name && (control.isField() || control.role == SeenControl::checkBox);
    });
}

bool answers(qint64 processID)
{
    try {
        AccessibleElements elements{std::chrono::seconds(1)};
        // Where Qt takes its theme from GTK, that tells of the program once more, and of no window.
        return std::ranges::any_of(elements.applications(processID),
            [&](const Element& application) { return !elements.children(application).isEmpty(); });
    } catch (const Error<DesktopError>&) {
        return false;
    }
}
