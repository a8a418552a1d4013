#include "Supervisor.h"

#include "Extensions/ExtensionEnvironment.h"
#include "HostExchange.h"
#include "IsolatedRunner.h"
#include "Processes/ChildProgram.h"
#include "SDK/ExtensionSDKProtocol.h"

#include <csignal>
#include <sysexits.h>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Status = ExtensionSDKHostExecutionStatus;

namespace {

ChildProgram runnerFor(const ExtensionSDKHostRequestV1& request)
{
    QProcessEnvironment environment = extensionEnvironment();
    environment.insert(u"DRAVLIN_SDK_EXTENSION_ID"_s, request.invocation.extensionID);
    environment.insert(u"DRAVLIN_SDK_COMMAND_ID"_s, request.invocation.commandID);
    constexpr qsizetype roomAroundTheAnswer = 64 * 1024;
    return {
        .program = u"/proc/self/exe"_s,
        .arguments = {isolatedRunnerFlag},
        .environment = environment,
        .input = Json::encode(request),
        .timeLimit = std::chrono::milliseconds(request.timeoutMilliseconds),
        .maximumOutputBytes = std::min<qsizetype>(
            request.maxResponseBytes + roomAroundTheAnswer, ExtensionSDKProtocolV1::maximumHostOutputBytes),
        .timeToEnd = 200ms,
    };
}

// From here on SIGTERM cancels the run in place of ending us.
std::stop_token stopOnTermination()
{
    sigset_t termination;
    ::sigemptyset(&termination);
    ::sigaddset(&termination, SIGTERM);
    ::pthread_sigmask(SIG_BLOCK, &termination, nullptr);
    std::stop_source stop;
    std::thread([=]() mutable {
        int signal = 0;
        ::sigwait(&termination, &signal);
        stop.request_stop();
    }).detach();
    return stop.get_token();
}

}

void supervisorMain()
{
    const ExtensionSDKHostRequestV1 request = receivedRequest("host"_L1);
    const QString invalid = u"SDK isolated runner returned an invalid response."_s;
    try {
        const ChildProgramResult result = runnerFor(request).run(stopOnTermination());
        const auto response = Json::decode<ExtensionSDKHostResponseV1>(result.output);
        ExtensionSDKProtocolV1::validate(response, request);
        endWith(response, EX_OK);
    } catch (const Error<JsonError>&) {
        endWith(request, Status::failed, invalid, EX_OK);
    } catch (const Error<ExtensionSDKValidationError>&) {
        endWith(request, Status::failed, u"SDK isolated runner response violated protocol policy."_s, EX_OK);
    } catch (const Error<ChildProgramError>& error) {
        switch (error.kind) {
        case ChildProgramError::cancelled:
            endWith(request, Status::rejected, u"SDK host request was cancelled."_s, EX_OK);
        case ChildProgramError::timedOut:
            endWith(request, Status::timedOut, u"SDK extension exceeded its execution budget."_s, EX_OK);
        case ChildProgramError::outputTooLarge:
            endWith(request, Status::failed, invalid, EX_OK);
        case ChildProgramError::notFound:
        case ChildProgramError::notStarted:
            endWith(request, Status::failed, u"SDK isolated runner could not start."_s, EX_SOFTWARE);
        }
    }
    Q_UNREACHABLE();
}
