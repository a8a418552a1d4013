#pragma once

#include <QByteArray>

#include <optional>

// Standard Base64 with padding. QByteArray::toBase64() writes it; this reads it and skips nothing: a line break, a
// missing "=" or stray bits in the last character make the text undecodable.
std::optional<QByteArray> decodeBase64(const QByteArray& text);
