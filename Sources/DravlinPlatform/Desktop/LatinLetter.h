#pragma once

#include <Qt>

#include <optional>

// The letter that a key means with Ctrl, whatever Shift makes of it: in the layout in use, or where that has no Latin
// letters, in the first that has them. Takes the key by its place, as X11 numbers them.
std::optional<Qt::Key> latinLetter(quint32 place);
