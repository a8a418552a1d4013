#pragma once

#include "Base/Error.h"

#include <stop_token>

enum class HostClientError {
    helperUnavailable,
    commandUnavailable,
    requestEncodingFailed,
    helperLaunchFailed,
    invalidResponse,
    cancelled
};

struct HelperAnswer {
    std::optional<QByteArray> response; // nothing when it is too large; empty when the helper died
    QString errorText; // the beginning of its standard error, to explain a response that makes no sense
};

// One of the programs in which extensions run: a new process for each request. Its answer comes through pipes and
// stays in memory, where no other user can read it and nothing is left to clear away. It keeps the time itself.
struct HelperProgram {
    QString path;
    qsizetype maximumRequestBytes;
    qsizetype maximumResponseBytes;

    // Blocks, so it is for Background's long waits. Throws HostClientError.
    HelperAnswer ask(const QByteArray& request, std::stop_token = {}) const;
};
