#include "RuntimeTarget.h"

#include "Extensions/ExtensionEnvironment.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "Extensions/ExtensionPaths.h"
#include "Text/Characters.h"

using namespace Qt::StringLiterals;

namespace {

bool isWithinBounds(const ExtensionHostRequest& request)
{
    using namespace ExtensionManifestValidator;
    const auto wouldArriveCut = [](const QString& argument) { return argument.contains(QChar::Null); };
    return request.protocolVersion == 1 && isSafeRelativePath(request.executableRelativePath)
        && isValidTimeout(request.timeoutMilliseconds) && isValidOutputLimit(request.maxOutputBytes)
        && areValidArguments(request.arguments)
        && Characters::count(request.query.value_or(QString())) <= ExtensionHostRequest::maximumQueryLength
        && std::ranges::none_of(programArguments(request), wouldArriveCut);
}

}

std::optional<ExtensionHostRequest> decodedRequest(const QByteArray& document)
{
    try {
        return Json::decode<ExtensionHostRequest>(document);
    } catch (const Error<JsonError>&) {
        return std::nullopt;
    }
}

std::optional<ResolvedRuntimeTarget> validatedTarget(const ExtensionHostRequest& request)
{
    const auto root = ExtensionPaths::resolved(request.extensionRootPath);
    if (!root || !isWithinBounds(request))
        return std::nullopt;
    const auto executable = ExtensionPaths::containedExecutable(*root, request.executableRelativePath);
    return executable ? std::optional(ResolvedRuntimeTarget{*root, *executable}) : std::nullopt;
}

QStringList programArguments(const ExtensionHostRequest& request)
{
    return request.query ? request.arguments + QStringList(*request.query) : request.arguments;
}

QStringList fixedEnvironment(const ExtensionHostRequest& request)
{
    QProcessEnvironment environment = extensionEnvironment();
    environment.insert(u"DRAVLIN_EXTENSION_ID"_s, request.extensionID);
    environment.insert(u"DRAVLIN_COMMAND_ID"_s, request.commandID);
    QStringList entries = environment.toStringList();
    entries.sort();
    return entries;
}
