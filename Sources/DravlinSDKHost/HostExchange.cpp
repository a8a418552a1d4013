#include "HostExchange.h"

#include "Processes/Streams.h"
#include "SDK/ExtensionSDKProtocol.h"

#include <sysexits.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using Status = ExtensionSDKHostExecutionStatus;

ExtensionSDKHostRequestV1 receivedRequest(QLatin1StringView receiver)
{
    ExtensionSDKHostRequestV1 request;
    request.invocation.requestID = u"invalid-request"_s;
    try {
        const auto input = readInput(ExtensionSDKProtocolV1::maximumHostRequestBytes);
        request = Json::decode<ExtensionSDKHostRequestV1>(input.value_or(QByteArray()));
        ExtensionSDKProtocolV1::validate(request);
        return request;
    } catch (const Error<JsonError>&) {
        endWith(request, Status::rejected, u"Invalid SDK %1 request."_s.arg(receiver), EX_USAGE);
    } catch (const Error<ExtensionSDKValidationError>&) {
        endWith(request, Status::rejected, u"SDK %1 request was rejected by policy."_s.arg(receiver), EX_USAGE);
    }
}

void endWith(const ExtensionSDKHostResponseV1& response, int exitCode)
{
    const QByteArray document = Json::encode(response);
    if (document.size() <= ExtensionSDKProtocolV1::maximumHostOutputBytes)
        writeAll(document, STDOUT_FILENO);
    ::_exit(exitCode); // without waiting for the engine's threads
}

void endWith(const ExtensionSDKHostRequestV1& request, Status status, const QString& message, int exitCode)
{
    endWith({.requestID = request.invocation.requestID, .status = status, .message = message}, exitCode);
}
