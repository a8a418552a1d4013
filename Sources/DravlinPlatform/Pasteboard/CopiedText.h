#pragma once

#include "Pasteboard/Pasteboard.h"

enum class TextPlace { field, shell };

// What a copy is where only text has a place: of files their paths, and of links that come without a text their
// addresses. A field gets each on a line, a shell each as one word. Nothing where there is none of these; throws what
// the contents throw.
std::optional<QByteArray> copiedText(PasteboardContents& contents, qint64 maximumBytes, TextPlace place);
