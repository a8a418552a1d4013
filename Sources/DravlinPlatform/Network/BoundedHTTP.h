#pragma once

#include "Base/Address.h"
#include "Base/Error.h"

#include <QByteArray>
#include <QMap>

#include <chrono>
#include <functional>
#include <optional>
#include <stop_token>

// None of them carries the address or a header, as either may hold a key.
enum class HTTPError {
    invalidRequest, // nothing was sent: no plain HTTP or HTTPS address, or a header that would break its line
    transportFailure, // carries the reason: no connection, a wrong certificate, no HTTP answer, a body cut short
    timedOut,
    responseTooLarge,
    cancelled
};
QString describe(const Error<HTTPError>& error);

struct HTTPRequest {
    Address address;
    QMap<QByteArray, QByteArray> headers = {};
    std::optional<QByteArray> body = {}; // makes it a POST, which is never sent twice
};

struct HTTPLimits {
    qint64 maximumBodyBytes;
    std::chrono::milliseconds idle; // without any progress
    std::optional<std::chrono::milliseconds> total;
};

struct HTTPHead {
    int status;
    std::optional<qint64> declaredLength;
};

// Takes an answer as it comes, on the caller's thread. What either function throws ends the exchange and comes out of
// the call.
struct HTTPSink {
    // Once, before the declared length is held against the limit and before any of the body.
    std::function<void(const HTTPHead&)> head;
    // In pieces of 64 KiB at most, which together never pass the limit.
    std::function<void(const QByteArray&)> body;
};

struct HTTPResponse {
    int status = 0;
    QByteArray body;
};

// One exchange with a server that may be slow or hostile. Any status is an answer, and so is a redirect: it is never
// followed. No connection, cookie or password outlasts a call. Calls block, so they are for Background's long waits,
// and throw HTTPError.
namespace BoundedHTTP {

void stream(const HTTPRequest&, const HTTPLimits&, const HTTPSink&, std::stop_token = {});
// For a body that fits into memory.
HTTPResponse fetch(const HTTPRequest&, const HTTPLimits&, std::stop_token = {});

}
