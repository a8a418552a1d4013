#pragma once

#include "Pasteboard/Pasteboard.h"
#include "Support/Programs.h"

#include <gtest/gtest.h>

// In another program, which has the clipboard only some time after xclip has ended. It gives that for whatever it is
// asked.
inline void copyElsewhere(const QByteArray& data, const QString& target = QStringLiteral("UTF8_STRING"))
{
    const auto pasteboard = Pasteboard::general();
    const qint64 before = pasteboard->changeCount();
    outputOf(QStringLiteral("xclip"),
        {QStringLiteral("-selection"), QStringLiteral("clipboard"), QStringLiteral("-target"), target}, data);
    ASSERT_TRUE(comesTrue([&] { return pasteboard->changeCount() == before + 1; }));
}
