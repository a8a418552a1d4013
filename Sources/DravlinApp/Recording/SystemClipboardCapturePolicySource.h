#pragma once

#include "Clipboard/PasteboardSources.h"
#include "Pasteboard/Pasteboard.h"
#include "Recording/UserDefaultsClipboardExclusionStore.h"

// Decides on each copy by the names of its formats and by the application that it comes from.
class SystemClipboardCapturePolicySource final : public ClipboardCapturePolicySource {
public:
    // Self-checks name the application themselves.
    SystemClipboardCapturePolicySource(std::shared_ptr<Pasteboard> pasteboard,
        std::shared_ptr<const UserDefaultsClipboardExclusionStore> exclusionStore,
        const std::optional<ClipboardSourceApplication>& sourceApplicationOverride = std::nullopt);

    ClipboardCapturePolicyDecision decision(qint64 expectedChangeCount) override;

private:
    const std::shared_ptr<Pasteboard> m_pasteboard;
    const std::shared_ptr<const UserDefaultsClipboardExclusionStore> m_exclusionStore;
    const std::optional<ClipboardSourceApplication> m_sourceApplicationOverride;
};
