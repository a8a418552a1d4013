#pragma once

#include "Clipboard/ClipboardCopyBackPayload.h"
#include "Desktop/ApplicationWindows.h"
#include "Productivity/ProductivitySearchIndex.h"

// What is on the clipboard afterwards. If it gets no further, the snippet would be filled in with itself the next time,
// so this tells where in it the clipboard's text stands. A secret is kept nowhere, not even here.
struct SnippetAttempt {
    QString snippet; // its identifier
    std::size_t textHash;
    qsizetype clipboardStart, clipboardSize;
    bool holdsSecret;
};

struct SnippetExpansion {
    ClipboardCopyBackContent content = ClipboardCopyBackText(); // a secret if something in it is one
    std::optional<QString> failure = std::nullopt; // in place of the text, as the user is to read it
    bool hasVisitedTarget = false; // its window was brought to the front for its selection
    std::optional<SnippetAttempt> attempt = std::nullopt; // where it took text from the clipboard
};

// Fills in a snippet for the window that is to get it. Only what the snippet asks for is read from that window and from
// the clipboard. What is selected in a window of ours comes along, since only the main thread knows it. Blocks while
// other programs answer, and may come from any thread.
SnippetExpansion expandedSnippetText(const SnippetMatch& match, const std::optional<ApplicationWindow>& target,
    const std::optional<QString>& ownSelection, const std::optional<SnippetAttempt>& unpasted = {});
