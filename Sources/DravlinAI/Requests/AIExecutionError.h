#pragma once

#include "Base/Error.h"

enum class AIExecutionError {
    unsupportedDriver, // carries its identifier
    noReadyProvider,
    providerNotFound, // these three are of a provider that was asked for by name
    providerNotReady,
    unsupportedCapability,
    conversationTooLarge,
    invalidPrompt
};
