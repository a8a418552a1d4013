#pragma once

#include <QAccessible>

class QWidget;

// Tells screen readers what a widget of ours is, where Qt wouldn't know. Call it in the constructor, before the widget
// has a name.
void setAccessibleRole(QWidget& widget, QAccessible::Role role);
