#include "IsolatedRunner.h"

#include "Base/Files.h"
#include "HostExchange.h"
#include "JavaScriptContext.h"
#include "SDK/ExtensionSDKProtocol.h"
#include "Text/Utf8.h"

#include <QDir>
#include <QUrl>

#include <sys/resource.h>
#include <sysexits.h>

using namespace Qt::StringLiterals;
using Status = ExtensionSDKHostExecutionStatus;

namespace {

constexpr rlim_t maximumMemory = ExtensionSDKProtocolV1::runnerBestEffortDataLimitBytes;

const QString callHandler = uR"((() => {
    if (typeof globalThis.__dravlinHandle !== "function")
        throw new Error("The entry file defines no __dravlinHandle");
    const answer = globalThis.__dravlinHandle(JSON.parse(globalThis.__DRAVLIN_REQUEST_JSON));
    if (answer && typeof answer.then === "function")
        throw new Error("Host version 1 doesn't wait for promises");
    return JSON.stringify(answer);
})())"_s;

// Nobody reads what an extension logs, but most are tried out where somebody does, and by any of its functions.
const QString silentConsole = u"globalThis.console = new Proxy({}, { get: () => () => {} });"_s;

void limitOurselves()
{
    const std::pair<__rlimit_resource, rlim_t> limits[] = {
        {RLIMIT_CORE, 0},
#ifndef __SANITIZE_ADDRESS__ // that reserves more from the start
        {RLIMIT_DATA, maximumMemory},
#endif
        {RLIMIT_FSIZE, 2 * 1024 * 1024},
        {RLIMIT_NOFILE, 32},
    };
    for (const auto& [resource, most] : limits) {
        const rlimit limit{most, most};
        ::setrlimit(resource, &limit);
    }
}

// No link leads to it, so that it is what the catalog saw.
QByteArray readEntrypoint(const ExtensionSDKHostRequestV1& request)
{
    const QString root = QDir::cleanPath(request.extensionRootPath);
    if (QFileInfo(root).isSymLink())
        throw Error(FileError::notRegularFile, {root});
    return Files::readBelow(root, request.entrypoint, ExtensionSDKProtocolV1::maximumSourceBytes);
}

}

void isolatedRunnerMain()
{
    limitOurselves();
    const ExtensionSDKHostRequestV1 request = receivedRequest("runner"_L1);
    std::optional<QString> source;
    try {
        source = decodeUtf8(readEntrypoint(request));
    } catch (const Error<FileError>& error) {
        if (error.kind == FileError::notFound || error.kind == FileError::notRegularFile)
            endWith(request, Status::rejected, u"SDK entrypoint failed containment checks."_s, EX_DATAERR);
    }
    if (!source) {
        const auto message = u"SDK entrypoint source is unavailable or outside the source budget."_s;
        endWith(request, Status::rejected, message, EX_DATAERR);
    }

    try {
        JavaScriptContext context(maximumMemory);
        context.define("__DRAVLIN_REQUEST_JSON", QString::fromUtf8(Json::encode(request.invocation)));
        context.evaluate(silentConsole, "dravlin");
        const QUrl address = QUrl::fromLocalFile(request.extensionRootPath + u'/' + request.entrypoint);
        if (context.evaluate(*source, address.toEncoded()).hasThrown)
            endWith(request, Status::failed, u"SDK JavaScript entrypoint failed during evaluation."_s, EX_SOFTWARE);
        const QByteArray answer = context.evaluate(callHandler, "dravlin").text.value_or(QString()).toUtf8();
        if (answer.size() > request.maxResponseBytes)
            throw Error(JsonError::wrongType);
        const auto response = Json::decode<ExtensionSDKInvocationResponseV1>(answer);
        ExtensionSDKProtocolV1::validate(response, request.invocation);
        endWith({.requestID = response.requestID, .status = Status::success, .response = response}, EX_OK);
    } catch (const Error<JsonError>&) {
        endWith(request, Status::failed, u"SDK JavaScript handler returned an invalid response."_s, EX_SOFTWARE);
    } catch (const Error<ExtensionSDKValidationError>&) {
        endWith(request, Status::failed, u"SDK JavaScript handler response violated protocol policy."_s, EX_SOFTWARE);
    } catch (const std::runtime_error&) {
        endWith(request, Status::failed, u"JavaScript runtime initialization failed."_s, EX_SOFTWARE);
    }
}
