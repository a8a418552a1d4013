#include "Desktop/LatinLetter.h"

#include "X11/KeptConnection.h"
#include "X11/Keyboard.h"

std::optional<Qt::Key> latinLetter(quint32 place)
{
    try {
        const X11::KeptConnection connection;
        const X11::Keyboard keyboard(*connection);
        for (char letter = 'a'; letter <= 'z'; ++letter) {
            if (keyboard.key(xcb_keysym_t(letter)) == place)
                return Qt::Key(Qt::Key_A + (letter - 'a'));
        }
    } catch (const Error<DesktopError>&) { // then nobody can tell
    }
    return std::nullopt;
}
