#include "Recording/SystemClipboardCapturePolicySource.h"

#include "Desktop/ApplicationWindows.h"

namespace {

std::optional<ClipboardSourceApplication> copyingApplication(Pasteboard& pasteboard)
{
    const auto window =
        pasteboard.passedX11By() ? ApplicationWindows::active() : ApplicationWindows::sourceOfClipboard();
    if (!window)
        return std::nullopt;
    return ClipboardSourceApplication(window->applicationIdentifier, window->applicationName);
}

}

SystemClipboardCapturePolicySource::SystemClipboardCapturePolicySource(std::shared_ptr<Pasteboard> pasteboard,
    std::shared_ptr<const UserDefaultsClipboardExclusionStore> exclusionStore,
    const std::optional<ClipboardSourceApplication>& sourceApplicationOverride)
    : m_pasteboard(std::move(pasteboard)), m_exclusionStore(std::move(exclusionStore)),
      m_sourceApplicationOverride(sourceApplicationOverride)
{
}

ClipboardCapturePolicyDecision SystemClipboardCapturePolicySource::decision(qint64 expectedChangeCount)
{
    const QSet<QString> excluded = m_exclusionStore->excludedBundleIdentifiers();
    if (const qint64 before = m_pasteboard->changeCount(); before != expectedChangeCount)
        return PasteboardMovedOn{before};
    const ClipboardCapturePolicyContext context{expectedChangeCount,
        m_sourceApplicationOverride ? m_sourceApplicationOverride : copyingApplication(*m_pasteboard),
        m_pasteboard->typeNames()};
    if (const qint64 after = m_pasteboard->changeCount(); after != expectedChangeCount)
        return PasteboardMovedOn{after};
    return ClipboardSensitiveSourcePolicy::decision(context, excluded);
}
