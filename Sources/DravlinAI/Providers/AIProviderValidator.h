#pragma once

#include "Providers/AIProviderConfiguration.h"

class Address;
struct AIProviderRequest;

enum class AIProviderValidationError {
    unsupportedFormatVersion, // carries the version
    unsupportedDriver, // carries its identifier
    capacityExceeded,
    duplicateProviderID,
    invalidProviderID,
    invalidDisplayName,
    invalidEndpoint,
    invalidModel,
    invalidCapabilities,
    enabledWithoutDisclosure,
    invalidDefaultProvider,
    documentTooLarge,
    corruptDocument,
    invalidCredential,
    invalidRequest
};

// Each throws AIProviderValidationError for the first rule that is broken. Sizes are UTF-8 bytes, without the blanks
// around a text.
namespace AIProviderValidator {

inline constexpr qsizetype maximumProviders = 16;
inline constexpr qsizetype maximumDocumentBytes = 262'144;
inline constexpr qsizetype maximumMetadataBytes = 4096; // a name, an endpoint, a model
inline constexpr qsizetype maximumCredentialBytes = 8192;
inline constexpr qsizetype maximumMessages = 64;
inline constexpr qsizetype maximumMessageBytes = 98'304;
inline constexpr qsizetype maximumPromptBytes = 131'072; // all messages together

void validate(const AIProviderConfiguration& configuration);
void validate(const AIProviderDocument& document);
void validate(const AIProviderRequest& request);
void validateCredential(const QString& credential);

// Only what can mean nothing but this computer, however names are resolved.
bool isLoopbackEndpoint(const Address& endpoint);

// For those who have one answer to whatever is wrong.
template <typename Value>
bool isValid(const Value& value)
{
    try {
        validate(value);
        return true;
    } catch (const Error<AIProviderValidationError>&) {
        return false;
    }
}
bool isValidCredential(const QString& credential);

}
