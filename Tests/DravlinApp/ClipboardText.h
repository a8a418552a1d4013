#pragma once

#include "Pasteboard/Pasteboard.h"

// What pasting would insert now.
inline QByteArray clipboardText()
{
    const auto contents = Pasteboard::general()->contents();
    return contents->itemTypes().isEmpty()
        ? QByteArray()
        : contents->data(0, QStringLiteral("public.utf8-plain-text"), 10'000).value_or(QByteArray());
}
