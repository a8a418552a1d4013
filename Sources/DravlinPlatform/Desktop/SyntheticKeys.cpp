#include "Desktop/SyntheticKeys.h"

#include "Clipboard/PasteboardPayload.h"
#include "Desktop/InsertKey.h"
#include "Pasteboard/CopiedFormats.h"
#include "Pasteboard/CopiedText.h"
#include "X11/Keyboard.h"
#include "X11/SelectionOwner.h"

#include <xcb/xinput.h>
#include <xcb/xtest.h>

#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace X11;

namespace {

constexpr xcb_keysym_t letterV = 0x0076;
constexpr xcb_keysym_t insert = 0xFF63;
constexpr xcb_keysym_t pasteAlone = 0x1008FF6D;

struct Chord {
    std::optional<quint8> modifier, key;

    bool exists() const { return modifier && key; }
};

bool hasTestExtension(Connection& connection)
{
    const auto* extension = xcb_get_extension_data(connection, &xcb_test_id);
    return extension && extension->present;
}

// Makes the clipboard's text the primary selection too. False where it holds no text.
bool selectClipboardText()
{
    constexpr qint64 longestText = 64 * 1024 * 1024;
    const auto clipboard = Pasteboard::general();
    const auto copied = copiedText(*clipboard->contents(), longestText, TextPlace::shell);
    if (!copied)
        return false;
    QList<PasteboardRepresentation> selected{{rawValue(ClipboardKnownPasteboardType::utf8PlainText), *copied}};
    // Some clipboard managers keep this selection, too, and are to leave out the same.
    if (const QString mark = ClipboardSensitiveSourcePolicy::concealedType; clipboard->typeNames().contains(mark))
        selected.append({mark, {}});
    static SelectionOwner primary("PRIMARY");
    primary.offer(CopiedFormats::offered(selected));
    return true;
}

// And neither a file nor a picture, which may come with one.
bool holdsText(Pasteboard& clipboard)
{
    using enum ClipboardKnownPasteboardType;
    const QSet<QString> types = clipboard.typeNames();
    const auto isThere = [&](const auto type) { return types.contains(rawValue(type)); };
    return isThere(utf8PlainText) && !holdsFileList(types)
        && std::ranges::none_of(std::array{png, jpeg, heic, tiff}, isThere);
}

// As Wayland desktops do. X11 counts from 8 on.
QList<int> numbered(const QList<std::optional<quint8>>& keys)
{
    constexpr int firstKey = 8;
    QList<int> numbers;
    for (const auto key : keys) {
        require(key.has_value(), DesktopError::refused);
        numbers.append(*key - firstKey);
    }
    return numbers;
}

// Shift+Insert pastes in every terminal and with every layout. But most terminals then take the primary selection, and
// what the user selected an hour ago must not land in a shell.
Chord prepareChord(const Keyboard& keyboard, SyntheticKeys::Receiver receiver)
{
    const Chord controlV{keyboard.key(leftControl), keyboard.key(letterV)};
    const Chord shiftInsert{keyboard.key(leftShift), keyboard.key(insert)};
    if (receiver == SyntheticKeys::Receiver::terminal)
        return selectClipboardText() ? shiftInsert : controlV;
    if (controlV.exists())
        return controlV;
    selectClipboardText(); // it may be a terminal that doesn't say so
    return shiftInsert;
}

}

bool SyntheticKeys::areAvailable()
{
    try {
        Connection connection;
        return hasTestExtension(connection) && connection.number(connection.root(), "_NET_SUPPORTING_WM_CHECK");
    } catch (const Error<DesktopError>&) {
        return false;
    }
}

void SyntheticKeys::paste(Receiver receiver)
{
    Connection connection;
    if (!hasTestExtension(connection))
        throw Error(DesktopError::refused);
    const X11::Keyboard keyboard(connection);
    const Chord chord = prepareChord(keyboard, receiver);
    if (!chord.exists())
        throw Error(DesktopError::refused);
    // The server has a keyboard for this, but the user would write on in the layout of that.
    const quint8 firstEvent = xcb_get_extension_data(connection, &xcb_input_id)->first_event;
    const auto send = [&](quint8 eventType, quint8 key) {
        xcb_test_fake_input(connection, quint8(firstEvent + eventType), key, XCB_CURRENT_TIME, XCB_WINDOW_NONE, 0, 0,
            keyboard.device());
    };
    const auto letGo = [&](const QList<quint8>& keys) {
        for (const quint8 key : keys)
            send(XCB_INPUT_DEVICE_KEY_RELEASE, key);
    };
    letGo(keyboard.heldModifiers());
    // On a Neo keyboard, Debian 12's Xwayland keeps Shift down until the user lets go of it. Return, which is held with
    // it, would go on writing lines.
    for (const QDeadlineTimer patience(3s); keyboard.hasModifier(); std::this_thread::sleep_for(1ms)) {
        require(!patience.hasExpired(), DesktopError::refused);
        letGo(keyboard.otherHeldKeys());
    }
    if (keyboard.otherHeldKeys().contains(*chord.key)) // from what was typed: it can't be pressed while it is down
        letGo({*chord.key});
    const auto press = [&, time = keyboard.timeToCount()](quint8 key) {
        send(XCB_INPUT_DEVICE_KEY_PRESS, key);
        if (time > 0ms) {
            xcb_flush(connection);
            std::this_thread::sleep_for(time + 50ms);
        }
    };
    const bool isSticky = keyboard.hasStickyModifiers();
    press(*chord.modifier);
    if (isSticky)
        letGo({*chord.modifier});
    press(*chord.key);
    letGo({*chord.key});
    if (!isSticky)
        letGo({*chord.modifier});
    if (!connection.reply(xcb_get_input_focus_reply, xcb_get_input_focus(connection)))
        throw Error(DesktopError::notReachable);
}

// X11 has the same layouts. Where the keys stay down until the text is read, editors get it by Shift+Insert too:
// whoever types on at once then types a capital letter at worst, not Ctrl+A.
QList<int> SyntheticKeys::prepareNativePaste(Receiver receiver)
{
    Connection connection;
    const X11::Keyboard keyboard(connection);
    const QList controlShiftV{keyboard.key(leftControl), keyboard.key(leftShift), keyboard.key(letterV)};
    if (receiver == Receiver::terminalWithKeyboard)
        return numbered(controlShiftV);
    const Chord shiftInsert{keyboard.key(leftShift), keyboard.key(insert)};
    const auto clipboard = Pasteboard::general();
    const bool areKeysHeld = clipboard->readCount().has_value();
    const bool isHeldText = receiver == Receiver::application && areKeysHeld && holdsText(*clipboard);
    if ((receiver == Receiver::terminal || isHeldText) && InsertKey::isTaken()) {
        // What the user types on can't meet a key that needs no other. But terminals don't know it.
        return numbered(areKeysHeld ? QList{keyboard.key(pasteAlone)} : controlShiftV);
    }
    const Chord chord = isHeldText && shiftInsert.exists() ? shiftInsert : prepareChord(keyboard, receiver);
    return numbered({chord.modifier, chord.key});
}

void SyntheticKeys::waitForReleasedKeys()
{
    Connection connection;
    X11::waitForReleasedKeys(connection);
}
