#pragma once

#include "Base/Files.h"
#include "Clipboard/ClipboardStorage.h"
#include "Support/Testing.h"

#include <QTemporaryDir>

// A clipboard history in a folder of its own.
class ClipboardStorageTesting : public testing::Test {
protected:
    static constexpr Date noon = Date(std::chrono::sys_days(std::chrono::January / 2 / 2026)) + std::chrono::hours(12);

    static ClipboardCaptureEvent event(const QList<ClipboardCapturedContent>& contents, Date observedAt = noon)
    {
        ClipboardCaptureEvent captured;
        captured.observedAt = observedAt;
        captured.contents = contents;
        return captured;
    }
    QString persistImage(const QByteArray& data)
    {
        const ClipboardPersistResult result =
            storage.persist(event({ClipboardImageContent{ClipboardImageFormat::png, data}}));
        return (result.insertedItemIDs + result.deduplicatedItemIDs).first();
    }
    QString filePath(const QString& relativePath) const { return storage.paths().attachments + u'/' + relativePath; }

private:
    const QTemporaryDir m_folder;

protected:
    ClipboardStorage storage{ClipboardStoragePaths(m_folder.path())};
};
