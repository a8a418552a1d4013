#pragma once

#include "Actions/Delivery.h"
#include "Productivity/ProductivitySearchIndex.h"

struct SnippetExpansion {
    ClipboardCopyBackContent content = ClipboardCopyBackText(); // a secret if something in it is one
    std::optional<QString> failure = std::nullopt; // in place of the text, as the user is to read it
    bool hasVisitedTarget = false; // its window was brought to the front for its selection
    CopyAfterwards copyAfterPaste = CopyAfterwards::asBefore;
};

// Fills in a snippet for the window that is to get it. Only what the snippet asks for is read from that window and from
// the clipboard. What is selected in a window of ours comes along, since only the main thread knows it. Blocks while
// other programs answer, and may come from any thread.
SnippetExpansion expandedSnippetText(const SnippetMatch& match, const std::optional<ApplicationWindow>& target,
    const std::optional<QString>& ownSelection);
