#pragma once

#include "Hosts/HelperProgram.h"
#include "SDK/ExtensionSDKHostProtocol.h"

#include <memory>

class SDKExtensionCatalog;

using SDKExtensionInvocationResult = HostClientResult<ExtensionSDKHostResponseV1>;

// Runs the commands of JavaScript extensions, which never run inside Dravlin, and tells the catalog how it went. Runs
// share nothing and may overlap.
class SDKExtensionHostClient {
public:
    static QString ownHelperPath(); // that of this copy of Dravlin

    explicit SDKExtensionHostClient(
        std::shared_ptr<SDKExtensionCatalog> catalog, const QString& helperPath = ownHelperPath());

    // Blocks until the extension has answered or its time is up. Throws HostClientError; an extension that fails is a
    // result, and one that was stopped has not failed.
    SDKExtensionInvocationResult run(const CommandID& commandID, const std::optional<QString>& query = std::nullopt,
        std::stop_token stop = {}) const;

private:
    const std::shared_ptr<SDKExtensionCatalog> m_catalog;
    const HelperProgram m_helper;
};
