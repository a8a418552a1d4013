#pragma once

#include "Extensions/ExtensionHostProtocol.h"

// What a request comes to. The supervisor and the runner each work it out for themselves.

struct ResolvedRuntimeTarget {
    QString root;
    QString executable; // inside the root
};

std::optional<ExtensionHostRequest> decodedRequest(const QByteArray& document);

// Nothing where the request breaks a limit, or its program is not one of the extension's own.
std::optional<ResolvedRuntimeTarget> validatedTarget(const ExtensionHostRequest& request);

// The fixed arguments, and the query behind them.
QStringList programArguments(const ExtensionHostRequest& request);
// "KEY=value", sorted.
QStringList fixedEnvironment(const ExtensionHostRequest& request);
