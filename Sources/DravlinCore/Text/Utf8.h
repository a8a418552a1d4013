#pragma once

#include <QByteArrayView>
#include <QString>

#include <optional>

// The text that the bytes spell, to the last character; nothing if they aren't UTF-8. QString::fromUtf8 would repair
// what is malformed, and drop a U+FEFF at the start.
std::optional<QString> decodeUtf8(QByteArrayView bytes);
