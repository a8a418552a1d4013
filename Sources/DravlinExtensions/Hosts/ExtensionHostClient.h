#pragma once

#include "Extensions/ExtensionHostProtocol.h"
#include "Hosts/HelperProgram.h"

#include <memory>

class ExtensionCatalog;

using ExtensionInvocationResult = HostClientResult<ExtensionHostResponse>;

// Runs the commands of script extensions, which never run inside Dravlin, and tells the catalog how it went. Runs share
// nothing and may overlap.
class ExtensionHostClient {
public:
    static QString ownHelperPath(); // that of this copy of Dravlin

    explicit ExtensionHostClient(
        std::shared_ptr<ExtensionCatalog> catalog, const QString& helperPath = ownHelperPath());

    // Blocks until the script has ended or its time is up. Throws HostClientError; a script that fails is a result. The
    // user can't cancel one, so the stop is for quitting.
    ExtensionInvocationResult run(const CommandID& commandID, const std::optional<QString>& query = std::nullopt,
        std::stop_token quitting = {}) const;

private:
    const std::shared_ptr<ExtensionCatalog> m_catalog;
    const HelperProgram m_helper;
};
