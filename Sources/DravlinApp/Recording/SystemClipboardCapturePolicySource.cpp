#include "Recording/SystemClipboardCapturePolicySource.h"

#include "Desktop/ApplicationWindows.h"

namespace {

std::optional<ApplicationWindow> copyingWindow(Pasteboard& pasteboard)
{
    return pasteboard.passedX11By() ? ApplicationWindows::active() : ApplicationWindows::sourceOfClipboard();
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
    if (const qint64 before = m_pasteboard->changeCount(); before != expectedChangeCount)
        return PasteboardMovedOn{before};
    ClipboardCapturePolicyContext context{expectedChangeCount, m_sourceApplicationOverride, {}};
    if (const auto window = context.sourceApplication ? std::nullopt : copyingWindow(*m_pasteboard)) {
        if (m_exclusionStore->excludes(*window))
            return ClipboardCaptureIgnored{ClipboardCaptureIgnoreReason::excludedApplication};
        context.sourceApplication.emplace(window->applicationIdentifier, window->applicationName);
    }
    try {
        context.pasteboardTypes = m_pasteboard->typeNames();
    } catch (const Error<DesktopError>& error) {
        if (error.kind == DesktopError::noAnswer)
            return PasteboardNotReady();
        throw;
    }
    if (const qint64 after = m_pasteboard->changeCount(); after != expectedChangeCount)
        return PasteboardMovedOn{after};
    return ClipboardSensitiveSourcePolicy::decision(context, m_exclusionStore->excludedBundleIdentifiers());
}
