#pragma once

#include "Base/UserFolders.h"
#include "Providers/AIProviderValidator.h"
#include "Json/DocumentFile.h"

#include <mutex>

struct AIProviderStorePaths {
    QString rootURL;

    QString documentURL() const { return rootURL + QLatin1StringView("/providers.json"); }
    static AIProviderStorePaths applicationSupport(const QString& bundleIdentifier = UserFolders::dravlin)
    {
        return {UserFolders::applicationSupport(bundleIdentifier) + QLatin1StringView("/AI")};
    }
};

// The list of providers and its file, which others may write too. Opening and changing throw AIProviderValidationError
// or FileError, and then both are as they were.
class AIProviderConfigurationStore {
public:
    explicit AIProviderConfigurationStore(const AIProviderStorePaths& paths);

    const AIProviderStorePaths& paths() const { return m_paths; }
    AIProviderDocument snapshot(); // asks the disk

    // Gives it as it is stored: one that was there keeps its place and its date of creation. Where no provider is the
    // default, this one becomes it.
    AIProviderConfiguration upsert(AIProviderConfiguration configuration);
    void setDefaultProvider(const std::optional<AIProviderID>& id);
    // Whether it was there. The default passes to the first one that is left.
    bool remove(const AIProviderID& id);
    void disable(const AIProviderID& id);

private:
    const AIProviderStorePaths m_paths;
    std::mutex m_mutex;
    DocumentFile<AIProviderDocument, AIProviderValidationError> m_file;
};
