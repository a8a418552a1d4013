#pragma once

#include "Base/Files.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "Fixtures/SDKExtensionFixture.h"
#include "Support/Testing.h"

#include <QDir>
#include <QTemporaryDir>

// An SDK folder of its own, and a publisher.
class SDKExtensionTesting : public testing::Test {
protected:
    static ExtensionSDKManifestV1 manifest(const QString& id, const QString& command = QStringLiteral("c"))
    {
        ExtensionSDKManifestV1 manifest = fixtureManifest(id, id, command);
        manifest.commands.first().timeoutMilliseconds = 20'000; // for a busy machine
        return manifest;
    }

    // With an empty file for each entrypoint. Gives the folder.
    static QDir write(const QString& path, const ExtensionSDKManifestV1& manifest)
    {
        writeManifest(path, manifest);
        for (const QString& entrypoint : manifest.entrypoints()) {
            Files::createFolder(QFileInfo(path + u'/' + entrypoint).path());
            Files::write(path + u'/' + entrypoint, QByteArray());
        }
        return QDir(path);
    }
    QDir install(const ExtensionSDKManifestV1& manifest) const
    {
        return write(paths.sdkExtensionsPath + u'/' + manifest.id, manifest);
    }

    QString packageOf(const SignedExtension& content) const
    {
        const QString path = folder.filePath(content.package.statement.extensionID + QStringLiteral(".dravlinext"));
        QDir(path).removeRecursively();
        writePackage(path, content);
        return path;
    }

    // Also of what is hidden, or on its way.
    QStringList installed() const
    {
        return QDir(paths.sdkExtensionsPath).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    }

    const QTemporaryDir folder;
    const SDKExtensionCatalogPaths paths{folder.filePath(QStringLiteral("Dravlin’s own"))};
    const FixturePublisher publisher{QStringLiteral("com.old-mill"), QStringLiteral("Old Mill")};
};
