#pragma once

#include <QWidget>

// Whether somebody can write in this field now.
inline bool takesText(const QWidget& field)
{
    return field.isEnabled() && field.testAttribute(Qt::WA_InputMethodEnabled);
}
