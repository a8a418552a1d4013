#pragma once

#include "DravlinExtensions/Catalogs/SDKExtensionTesting.h"
#include "Hosts/SDKExtensionHostClient.h"
#include "SDK/ExtensionSDKProtocol.h"

// JavaScript extensions that do something, and the real helper program to run them.
class SDKHostTesting : public SDKExtensionTesting {
protected:
    static inline const QString helperPath =
        qEnvironmentVariable("DRAVLIN_PROGRAMS") + QStringLiteral("/DravlinSDKHost");

    // The handler may use `request`, and `rows(...)` for an answer of these. Its command is found as "do".
    CommandID installHandler(const QByteArray& handler) const
    {
        ExtensionSDKManifestV1 extension = manifest(QStringLiteral("e"), QStringLiteral("do"));
        ExtensionSDKCommandManifest& command = extension.commands.first();
        command.acceptsQuery = true;
        Files::write(install(extension).filePath(command.entrypoint),
            "globalThis.__dravlinHandle = request => {\n"
            "  const rows = (...results) =>\n"
            "    ({ protocolVersion: 1, requestID: request.requestID, status: 'success', results });\n"
                + handler + "\n};");
        return ExtensionSDKProtocolV1::commandIdentifier(extension.id, command.id);
    }

    const std::shared_ptr<SDKExtensionCatalog> catalog = std::make_shared<SDKExtensionCatalog>(paths);
};
