#include "Look/SpokenLabel.h"

#include <QAccessibleWidget>

using namespace Qt::StringLiterals;

namespace {

// To Qt it would be one more label, whose changes screen readers pass over.
QAccessibleInterface* describe(const QString& className, QObject* object)
{
    return className == "SpokenLabel"_L1
        ? new QAccessibleWidget(qobject_cast<QWidget*>(object), QAccessible::Notification)
        : nullptr;
}

}

SpokenLabel::SpokenLabel(Kind kind) : Label(kind)
{
    QAccessible::installFactory(describe);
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
