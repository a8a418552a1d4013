#pragma once

#include "SDK/ExtensionSDKHostProtocol.h"

// How the supervisor and the runner alike get their request and give their response. The exit codes are those of
// <sysexits.h>.

// Standard input's. Where it is none, or breaks a rule, this refuses it and ends the process.
ExtensionSDKHostRequestV1 receivedRequest(QLatin1StringView receiver);

[[noreturn]] void endWith(const ExtensionSDKHostResponseV1& response, int exitCode);
[[noreturn]] void endWith(const ExtensionSDKHostRequestV1& request, ExtensionSDKHostExecutionStatus status,
    const QString& message, int exitCode);
