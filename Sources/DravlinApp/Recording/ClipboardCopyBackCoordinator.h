#pragma once

#include "Clipboard/ClipboardStorage.h"
#include "Integrations/AccessibilityAutoPasteService.h"
#include "Recording/LastCopy.h"
#include "Recording/SystemClipboardCopyBackService.h"

enum class CoordinatorError { itemNotFound }; // carries the identifier

// Where an item of the history is to go: onto the clipboard, and maybe on into a window.
struct CopyBackDestination {
    bool autoPaste = false;
    std::optional<ApplicationWindow> window; // else whichever is active
};

// The one road by which an item of the history gets back to the clipboard. Calls block, some 100 ms when they paste.
class ClipboardCopyBackCoordinator {
public:
    ClipboardCopyBackCoordinator(std::shared_ptr<ClipboardStorage> storage, SystemClipboardCopyBackService writer)
        : m_storage(std::move(storage)), m_writer(std::move(writer))
    {
    }

    // These copy, paste and count the use. They give how the paste went, where one was wanted.
    using Result = std::optional<AccessibilityAutoPasteService::Outcome>;
    Result copyBack(const QString& itemID, const CopyBackDestination& destination) const;
    Result copyBackPlainText(const QString& itemID, const CopyBackDestination& destination) const;

    // The two steps of it for whoever pastes in between. What is still on the clipboard as its program has copied it
    // stays as it is: that program offers more than the history keeps, such as formulas. Copying throws itemNotFound
    // and what the storage and the writer throw, and then the clipboard is as it was. Counting waits for what is being
    // saved, which may take seconds.
    using PayloadSource = std::optional<ClipboardCopyBackPayload> (ClipboardStorage::*)(const QString&) const;
    void copy(PayloadSource source, const QString& itemID, LastCopy::Found found = LastCopy::Found::inTheList) const;
    void countUse(const QString& itemID, Date usedAt) const;

private:
    Result restore(PayloadSource source, const QString& itemID, const CopyBackDestination& destination) const;

    std::shared_ptr<ClipboardStorage> m_storage;
    SystemClipboardCopyBackService m_writer;
};
