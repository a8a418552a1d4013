#pragma once

#include "Catalogs/SDKExtensionCatalog.h"
#include "Catalogs/SDKExtensionHostClient.h"
#include "Support/Testing.h"

#include <QDir>
#include <QTemporaryDir>

// A folder of JavaScript extensions of its own, and the real helper program to run them.
class SDKHostTesting : public testing::Test {
protected:
    static inline const QString sdkHelperPath =
        qEnvironmentVariable("DRAVLIN_PROGRAMS") + QStringLiteral("/DravlinSDKHost");

    // Its handler may use `request`, and `rows(...)` for an answer of these. Gives its command.
    CommandID installSDK(const QString& id, const QByteArray& handler, qint64 timeout = 20'000) const
    {
        const QDir extension(sdkCatalog->paths().sdkExtensionsPath + u'/' + id);
        Files::createFolder(extension.path());
        Files::write(extension.filePath(QStringLiteral("main.js")),
            "const rows = (...results) => ({ protocolVersion: 1, requestID, status: 'success', results });\n"
            "let requestID;\n"
            "globalThis.__dravlinHandle = request => { requestID = request.requestID; "
                + handler + " };");
        const ExtensionSDKCommandManifest command{.id = QStringLiteral("do"),
            .title = id,
            .aliases = {QStringLiteral("do")},
            .entrypoint = QStringLiteral("main.js"),
            .acceptsQuery = true,
            .timeoutMilliseconds = timeout,
            .maxResponseBytes = 100'000};
        Files::write(extension.filePath(QStringLiteral("manifest.json")),
            Json::encode(ExtensionSDKManifestV1{.id = id, .name = id, .version = id, .commands = {command}}));
        return ExtensionSDKProtocolV1::commandIdentifier(id, command.id);
    }

    const QTemporaryDir dataHome;
    const std::shared_ptr<SDKExtensionCatalog> sdkCatalog = std::make_shared<SDKExtensionCatalog>(
        SDKExtensionCatalogPaths(dataHome.filePath(QStringLiteral("com.quenzel.dravlin"))));
};
