#include "Look/SpokenLabel.h"

#include "Look/AccessibleRole.h"

SpokenLabel::SpokenLabel(Kind kind) : Label(kind)
{
    setAccessibleRole(*this, QAccessible::Notification); // the changes of other labels are passed over
    hide();
}

void SpokenLabel::say(const QString& text)
{
    if (text == accessibleName())
        return;
    const bool wasInSight = isVisible();
    setText(text);
    setAccessibleName(text);
    setVisible(!text.isEmpty());
    if (!wasInSight || !isVisible())
        return; // Qt itself tells what comes and goes
    QAccessibleEvent shown(this, QAccessible::ObjectShow);
    QAccessible::updateAccessibility(&shown);
}
