#pragma once

#include "Clipboard/ClipboardCopyBackPayload.h"
#include "Desktop/ApplicationWindows.h"

// What the user copied last, as text. Whatever Dravlin makes for them and pastes has to go over the clipboard, and then
// stands there in place of their copy. Calls block and may come from any thread.
namespace UserCopy {

struct Text {
    QString text;
    bool isSecret; // the history leaves it out
};

// Nothing where they copied no text, or a secret that something else has replaced since: no secret is kept.
std::optional<Text> text();

// Puts something on the clipboard that doesn't count as their copy. Throws CopyBackError.
void replaceForPaste(const ClipboardCopyBackContent& content, const ApplicationWindow& receiver);
// Lets it count after all: it wasn't inserted, and they paste it themselves.
void replaceForGood();

}
