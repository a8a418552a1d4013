#pragma once

#include "Archives/DravlinUserDataArchiveCoordinator.h"
#include "Archives/PersonalStableArchive.h"

class ClipboardStorage;

// Folders that are empty or not there yet.
struct PersonalStableRestoreRoots {
    QString clipboardRoot;
    QString workspaceRoot;
    QString productivityRoot;
    QString windowLayoutRoot;
};

struct PersonalStableRestoreResult {
    qint64 clipboardItemCount = 0;
    qint64 clipboardAttachmentCount = 0;
    qint64 noteCount = 0;
    qint64 quicklinkCount = 0;
    qint64 snippetCount = 0;
    qint64 windowLayoutCount = 0;

    bool operator==(const PersonalStableRestoreResult&) const = default;
};

// Makes personal backups while the stores go on serving, and restores them. Throws PersonalStableArchiveError, and what
// the stores and the user-data archive throw.
class PersonalStableArchiveCoordinator {
public:
    PersonalStableArchiveCoordinator(std::shared_ptr<ClipboardStorage> clipboardStorage,
        std::shared_ptr<WorkspaceStore> workspaceStore, std::shared_ptr<ProductivityStore> productivityStore,
        std::shared_ptr<WindowLayoutStore> windowLayoutStore);

    // The archive appears at the destination whole and validated, or not at all.
    PersonalStableArchiveValidation createBackup(const QString& destination, Date now) const;

    static PersonalStableArchiveValidation validateArchive(const QString& archive);

    // Overwrites nothing. What a restore that fails has written stays, and is of no use.
    static PersonalStableRestoreResult restoreToFreshRoots(
        const QString& archive, const PersonalStableRestoreRoots& roots);

private:
    void fill(const QString& root, Date now) const;

    const std::shared_ptr<ClipboardStorage> m_clipboardStorage;
    const DravlinUserDataArchiveCoordinator m_userDataCoordinator;
};
