#pragma once

#include "Pasteboard/Pasteboard.h"

// What a copy is where only text has a place. Some programs copy files and links without one: then it is their paths
// and addresses, one a line. Nothing where there is none of these either; throws what the contents throw.
std::optional<QByteArray> copiedText(PasteboardContents& contents, qint64 maximumBytes);
