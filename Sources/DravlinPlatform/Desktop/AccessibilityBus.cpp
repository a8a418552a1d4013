#include "Desktop/AccessibilityBus.h"

#include "Desktop/AccessibleElements.h"
#include "X11/DesktopError.h"

namespace {

using Element = AccessibleElements::Element;

constexpr const char* textInterface = "org.a11y.atspi.Text";

std::optional<QString> selectionIn(AccessibleElements& elements, const Element& element)
{
    if (elements.firstOf<qint32>(elements.call(element, textInterface, "GetNSelections", "(i)"), "i") <= 0)
        return QString();
    const auto range = elements.call(element, textInterface, "GetSelection", "(ii)", g_variant_new("(i)", 0));
    const auto reply = elements.call(element, textInterface, "GetText", "(s)", range.get());
    const QString text = QString::fromUtf8(elements.firstOf<const char*>(reply, "&s"));
    // A web page gives one such sign for each paragraph or link, in place of its words.
    return text.contains(QChar::ObjectReplacementCharacter) ? std::nullopt : std::optional(text);
}

}

std::optional<QString> AccessibilityBus::selectedText(qint64 processID, std::chrono::milliseconds patience)
{
    try {
        AccessibleElements elements(patience);
        for (const Element& application : elements.applications(processID)) {
            if (const auto element = elements.focusedIn(application))
                return selectionIn(elements, *element);
        }
    } catch (const Error<DesktopError>&) {
    }
    return std::nullopt;
}
