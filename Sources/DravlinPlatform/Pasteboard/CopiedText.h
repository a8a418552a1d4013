#pragma once

#include "Pasteboard/Pasteboard.h"

// What a copy is where only text has a place: of files their paths, and of links that come without a text their
// addresses, with the separator between them. Nothing where there is none of these; throws what the contents throw.
std::optional<QByteArray> copiedText(PasteboardContents& contents, qint64 maximumBytes, char separator);
