#pragma once

#include "Actions/LauncherContext.h"
#include "Clipboard/ClipboardCopyBackPayload.h"

// What a snippet finds afterwards that asks for the user's copy.
enum class CopyAfterwards {
    delivered,
    asBefore, // unless it couldn't be inserted, and the user pastes it by hand
    asBeforeInAnyCase // for such a snippet itself: with the next attempt it would be filled in with its own text
};

// Something on its way to the clipboard, and maybe on into the window that the user came from. Whatever the launcher
// copies or pastes goes this way.
struct Delivery {
    std::function<void()> write; // puts it on the clipboard, in the background; throws where it can't
    QString notCopied;
    // The row that shows meanwhile that it is at work. While one does, no other row starts. For a paste it is
    // the selected one unless another is named.
    std::optional<QString> resultID = std::nullopt;
    std::function<void()> notInserted = [] {}; // in the background, when a paste got no further than the clipboard

    // A file needs to know where it is pasted.
    static Delivery of(const ClipboardCopyBackContent& content, const QString& notCopied,
        CopyAfterwards copy = CopyAfterwards::delivered, const ApplicationWindow& receiver = {});
};

// What the user reads when something got to the clipboard and no further. A Wayland desktop's own windows have other
// reasons, which are the same for all.
struct PasteFailures {
    QString notTrusted;
    QString notPasted;
};

// Where what is pasted goes: a window of ours takes it only if its user was writing there, else the program behind it.
std::optional<ApplicationWindow> whereToPaste(const LauncherContext& launcher);

// The launcher stays open.
void copyToClipboard(const Errand& errand, const Delivery& delivery, const std::function<void()>& copied);
// The user goes on where they were before, and the status line has the word for it.
void copyAndReturn(LauncherContext& launcher, const Delivery& delivery, const QString& copied);
// The launcher hides once it has arrived. If the user has gone on to something else before that, it is only copied.
void pasteIntoPreviousWindow(
    LauncherContext& launcher, const Delivery& delivery, const PasteFailures& failures,
    const std::function<void()>& pasted = [] {});

// The label names the text in the status line: "Calculation copied".
void copyGeneratedText(LauncherContext& launcher, const ClipboardCopyBackContent& text, const QString& label);
void pasteGeneratedText(LauncherContext& launcher, const ClipboardCopyBackContent& text, const QString& label,
    CopyAfterwards copy = CopyAfterwards::asBefore);
