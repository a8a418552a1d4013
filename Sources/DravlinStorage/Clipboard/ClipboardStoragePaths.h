#pragma once

#include <QString>

// Where a clipboard history lives.
struct ClipboardStoragePaths {
    explicit ClipboardStoragePaths(const QString& rootFolder);
    // The history of the user's own, below the folder for application data.
    static ClipboardStoragePaths applicationSupport(const QString& bundleIdentifier);

    QString root;
    QString database; // the file
    QString attachments;
    QString backups;

    // Makes the folders, for the user alone: nobody else may read what was copied.
    void prepareDirectories() const;

    bool operator==(const ClipboardStoragePaths&) const = default;
};
