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
    copy(source, itemID);
    const Result pasted =
        destination.autoPaste ? Result(AccessibilityAutoPasteService::paste(destination.window)) : std::nullopt;
    countUse(itemID, usedAt);
    return pasted;
}

void ClipboardCopyBackCoordinator::copy(PayloadSource source, const QString& itemID, LastCopy::Found found) const
{
    const auto payload = (*m_storage.*source)(itemID);
    if (!payload)
        throw Error(CoordinatorError::itemNotFound, {itemID});
    const auto change =
        source == &ClipboardStorage::copyBackPayload ? LastCopy::changeCountOf(itemID, found) : std::nullopt;
    if (!change || !m_writer.isThere(*payload, *change))
        m_writer.write(*payload);
}

void ClipboardCopyBackCoordinator::countUse(const QString& itemID, Date usedAt) const
{
    try {
        m_storage->markUsed(itemID, usedAt);
    } catch (const AnyError& error) { // on a full disk, say; what is copied is copied
        qWarning("A use wasn't recorded: %s", error.what());
    }
}
