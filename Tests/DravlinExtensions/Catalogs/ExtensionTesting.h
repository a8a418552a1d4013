#pragma once

#include "Catalogs/ExtensionCatalog.h"
#include "Support/Testing.h"

#include <QDir>
#include <QTemporaryDir>

// An Extensions folder of its own.
class ExtensionTesting : public testing::Test {
protected:
    static inline const QString helperPath =
        qEnvironmentVariable("DRAVLIN_PROGRAMS") + QStringLiteral("/DravlinExtensionHost");

    static ScriptCommandManifest command(const QString& id)
    {
        return {.id = id,
            .title = id,
            .executable = QStringLiteral("run"),
            .timeoutMilliseconds = 20'000,
            .maxOutputBytes = 4096};
    }

    static QString writeProgram(const QString& path, const QByteArray& text)
    {
        Files::createFolder(QFileInfo(path).path());
        Files::write(path, text);
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        return path;
    }

    // Its folder has the name of its identifier, and the script is called "run". Gives the folder.
    QDir install(const QString& id, const QList<ScriptCommandManifest>& commands, const QByteArray& script = {}) const
    {
        const QDir extension(paths.extensionsPath + u'/' + id);
        writeProgram(extension.filePath(QStringLiteral("run")), "#!/bin/sh\n" + script + '\n');
        Files::write(extension.filePath(QStringLiteral("manifest.json")),
            Json::encode(ExtensionManifestV1{.id = id, .name = id, .version = id, .commands = commands}));
        return extension;
    }

    QMap<QString, ExtensionHealthRecord> storedHealth() const
    {
        return Json::decode<ExtensionHealthDocument>(Files::read(paths.healthPath, 1'000'000)).records;
    }

    const QTemporaryDir folder;
    const ExtensionCatalogPaths paths{folder.filePath(QStringLiteral("Dravlin’s own"))};
    const std::shared_ptr<ExtensionCatalog> catalog = std::make_shared<ExtensionCatalog>(paths);
};
