#include "Recording/ClipboardCopyBackCoordinator.h"

ClipboardCopyBackCoordinator::Result ClipboardCopyBackCoordinator::copyBack(
    const QString& itemID, const CopyBackDestination& destination) const
{
    return restore(&ClipboardStorage::copyBackPayload, itemID, destination);
}

ClipboardCopyBackCoordinator::Result ClipboardCopyBackCoordinator::copyBackPlainText(
    const QString& itemID, const CopyBackDestination& destination) const
{
    return restore(&ClipboardStorage::plainTextCopyBackPayload, itemID, destination);
}

ClipboardCopyBackCoordinator::Result ClipboardCopyBackCoordinator::restore(
    PayloadSource source, const QString& itemID, const CopyBackDestination& destination) const
{
    const Date usedAt = currentDate();
    const auto payload = (*m_storage.*source)(itemID);
    if (!payload)
        throw Error(CoordinatorError::itemNotFound, {itemID});
    m_writer.write(*payload);
    m_storage->markUsed(itemID, usedAt);
    if (!destination.autoPaste)
        return std::nullopt;
    return AccessibilityAutoPasteService::paste(destination.window);
}
