#pragma once

#include "Providers/AIProviderRequest.h"

#include <stop_token>

// Speaks to one kind of provider. It checks all that it is given before anything leaves, sends once, and keeps and
// logs nothing.
class AIProviderDriver {
public:
    virtual ~AIProviderDriver() = default;

    virtual AIProviderDriverID id() const = 0;
    virtual bool requiresCredential() const = 0;
    // Blocks, and throws the driver's own errors.
    virtual AIProviderResponse perform(const AIProviderRequest&, const AIProviderConfiguration&,
        const std::optional<QString>& credential, std::stop_token = {}) const = 0;
};
