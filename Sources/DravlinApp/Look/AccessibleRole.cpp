#include "Look/AccessibleRole.h"

#include <QAccessibleWidget>
#include <QWidget>

namespace {

constexpr const char* roleProperty = "accessibleRole";

QAccessibleInterface* describe(const QString&, QObject* object)
{
    const QVariant role = object->property(roleProperty);
    return role.isValid() ? new QAccessibleWidget(static_cast<QWidget*>(object), QAccessible::Role(role.toInt()))
                          : nullptr;
}

}

void setAccessibleRole(QWidget& widget, QAccessible::Role role)
{
    QAccessible::installFactory(describe);
    widget.setProperty(roleProperty, int(role));
}
