#include "Supervisor.h"

#include "Extensions/ExtensionPaths.h"
#include "Processes/Streams.h"
#include "RuntimeTarget.h"
#include "SupervisedRun.h"

using namespace Qt::StringLiterals;
using Status = ExtensionExecutionStatus;

namespace {

ExtensionHostResponse rejected(const QString& message) { return {.status = Status::rejected, .message = message}; }
ExtensionHostResponse failed(const QString& message) { return {.status = Status::failed, .message = message}; }

ExtensionHostResponse responseOf(const RunOutcome& outcome)
{
    ExtensionHostResponse response{
        .status = Status::success,
        .exitCode = outcome.exitCode,
        .output = QString::fromUtf8(outcome.output).trimmed(),
        .errorOutput = QString::fromUtf8(outcome.errorOutput).trimmed(),
        .outputTruncated = outcome.isTruncated,
    };
    if (outcome.isTimedOut) {
        response.status = Status::timedOut;
        response.message = u"Extension command exceeded its timeout."_s;
    } else if (outcome.exitCode != 0) {
        response.status = Status::failed;
        response.message = u"Extension command exited with code %1."_s.arg(outcome.exitCode.value_or(-1));
    }
    return response;
}

ExtensionHostResponse execute(const std::optional<QByteArray>& input, const QString& hostPath)
{
    if (!input)
        return rejected(u"Request exceeds the 1 MiB protocol limit."_s);
    const auto request = decodedRequest(*input);
    if (!request)
        return rejected(u"Invalid extension-host request."_s);
    if (!validatedTarget(*request))
        return rejected(u"Request violates extension runtime bounds or root containment."_s);
    if (!hostPath.startsWith(u'/') || !ExtensionPaths::isExecutableFile(hostPath))
        return rejected(u"Extension host executable path is unavailable."_s);
    const QByteArray encoded = Json::encode(*request);
    if (encoded.size() > ExtensionHostRequest::maximumBytes)
        return rejected(u"Runner request could not be encoded within bounds."_s);

    try {
        SupervisedRun run(hostPath, *request);
        return run.deliver(encoded) ? responseOf(run.finish())
                                    : failed(u"Extension runner request could not be delivered."_s);
    } catch (const std::system_error&) {
        return failed(u"Isolated extension runner could not be launched."_s);
    }
}

// In JSON one byte of output may become six, and Dravlin would take a response that is too large for a failed run.
QByteArray encodedToFit(ExtensionHostResponse response)
{
    static_assert(6 * SupervisedRun::maximumErrorBytes + 1024 < ExtensionHostResponse::maximumBytes,
        "It is enough to shorten the output");
    const QByteArray whole = Json::encode(response);
    qsizetype excess = whole.size() - ExtensionHostResponse::maximumBytes;
    if (excess <= 0)
        return whole;
    while (excess > 0) {
        constexpr qsizetype step = 1024, quotationMarks = 2;
        qsizetype kept = std::max<qsizetype>(response.output.size() - step, 0);
        kept -= response.output.at(kept).isLowSurrogate();
        excess -= Json::encode(response.output.sliced(kept)).size() - quotationMarks;
        response.output.truncate(kept);
    }
    response.output = response.output.trimmed();
    response.outputTruncated = true;
    return Json::encode(response);
}

}

void supervisorMain(const QString& hostPath)
{
    using Clock = std::chrono::steady_clock;
    const auto started = Clock::now();
    ExtensionHostResponse response = execute(readInput(ExtensionHostRequest::maximumBytes), hostPath);
    response.durationMilliseconds = std::chrono::duration<double, std::milli>(Clock::now() - started).count();
    writeAll(encodedToFit(response), STDOUT_FILENO);
}
