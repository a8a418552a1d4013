#pragma once

#include "Actions/BuiltinCommands.h"
#include "Clipboard/ClipboardStorage.h"
#include "Commands/CommandRegistry.h"
#include "Launcher/LauncherServices.h"
#include "Support/Testing.h"

#include <QTemporaryDir>

// A clipboard history of its own.
class LauncherTesting : public testing::Test {
protected:
    static inline const Date now = currentDate();

    // Gives the item's identifier.
    QString copy(const ClipboardCapturedContent& content, std::chrono::seconds ago = {})
    {
        ClipboardCaptureEvent event;
        event.observedAt = now - ago;
        event.contents = {content};
        return storage->persist(event).insertedItemIDs.value(0);
    }
    QString copyText(const QString& text, std::chrono::seconds ago = {})
    {
        return copy(ClipboardTextContent{text, {}}, ago);
    }
    QString copyImage(const QByteArray& data, std::chrono::seconds ago = {})
    {
        return copy(ClipboardImageContent{ClipboardImageFormat::png, data}, ago);
    }

    LauncherServices services() const
    {
        LauncherServices services;
        services.commands = std::make_shared<CommandRegistry>(BuiltinCommands::prototype());
        services.storage = storage;
        return services;
    }

    const QTemporaryDir folder;
    const std::shared_ptr<ClipboardStorage> storage =
        std::make_shared<ClipboardStorage>(ClipboardStoragePaths(folder.filePath(QStringLiteral("history"))));
};
