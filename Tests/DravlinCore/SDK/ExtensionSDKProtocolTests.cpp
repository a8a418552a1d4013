#include "SDK/ExtensionSDKProtocol.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using namespace ExtensionSDKProtocolV1;
using enum ExtensionSDKValidationError;

namespace {

constexpr std::nullopt_t valid = std::nullopt;

const QByteArray manifestDocument =
    R"({"capabilities":["result.emit"],"commands":[{"acceptsQuery":true,"aliases":["tc"],"entrypoint":"src/Main.MJS",)"
    R"("id":"title-case","keywords":["Words"],"maxResponseBytes":1024,"timeoutMilliseconds":100,"title":"Title Case"}],)"
    R"("id":"my.tools","name":"Tools","runtime":"javascript-esm","schemaVersion":1,"sdkProtocolVersion":1,)"
    R"("version":"1"})";

const QByteArray requestDocument =
    R"({"entrypoint":"main.js","extensionRootPath":"/","hostProtocolVersion":1,"invocation":{"commandID":"c",)"
    R"("extensionID":"e","protocolVersion":1,"query":"","requestID":"req-1"},"maxResponseBytes":524288,)"
    R"("timeoutMilliseconds":30000})";

const QByteArray responseDocument =
    R"({"hostProtocolVersion":1,"requestID":"req-1","response":{"protocolVersion":1,"requestID":"req-1",)"
    R"("results":[{"copyText":"","title":"a/b"}],"status":"success"},"status":"success"})";

QString letters(qsizetype count) { return QString(count, u'a'); }

template <typename Record>
Record decoded(const QByteArray& document)
{
    EXPECT_EQ(Json::encode(Json::decode<Record>(document)), document);
    return Json::decode<Record>(document);
}

std::optional<ExtensionSDKValidationError> errorIn(const auto&... records)
{
    return errorOf<ExtensionSDKValidationError>([&] { validate(records...); });
}

}

TEST(ExtensionSDKProtocolTests, manifestIsReadStrictlyAndCheckedInOrder)
{
    const auto sound = decoded<ExtensionSDKManifestV1>(manifestDocument);
    EXPECT_EQ(errorIn(sound), valid);
    const auto errorWith = [](const char* old, const char* changed) {
        return errorOf<JsonError>(
            [&] { Json::decode<ExtensionSDKManifestV1>(QByteArray(manifestDocument).replace(old, changed)); });
    };
    EXPECT_EQ(errorWith(R"("aliases":["tc"],)", ""), JsonError::missingKey);
    EXPECT_EQ(errorWith("javascript-esm", "python"), JsonError::unknownValue);

    const auto with = [&]<typename Record, typename Value>(
                          Value Record::*field, const std::type_identity_t<Value>& value) {
        ExtensionSDKManifestV1 manifest = sound;
        if constexpr (std::same_as<Record, ExtensionSDKManifestV1>)
            manifest.*field = value;
        else
            manifest.commands.first().*field = value;
        return errorIn(manifest);
    };
    using Manifest = ExtensionSDKManifestV1;
    using Command = ExtensionSDKCommandManifest;
    EXPECT_EQ(
        errorIn(Manifest{.schemaVersion = 2, .id = {}, .name = {}, .version = {}, .commands = {}}), unsupportedSchema);
    EXPECT_EQ(with(&Manifest::sdkProtocolVersion, 2), unsupportedProtocol);
    EXPECT_EQ(with(&Manifest::id, u"9a"_s), invalidExtensionID);
    EXPECT_EQ(with(&Manifest::name, "  "_L1 + letters(510)), valid);
    EXPECT_EQ(with(&Manifest::name, "  "_L1 + letters(511)), invalidExtensionName);
    EXPECT_EQ(with(&Manifest::version, u" \u2028"_s), invalidVersion);
    EXPECT_EQ(with(&Manifest::capabilities, {}), missingResultCapability);
    EXPECT_EQ(with(&Manifest::commands, {}), invalidCommandCount);
    EXPECT_EQ(with(&Manifest::commands, QList<Command>(65, sound.commands.first())), invalidCommandCount);
    EXPECT_EQ(with(&Manifest::commands, QList<Command>(2, sound.commands.first())), duplicateCommandID);
    EXPECT_EQ(with(&Command::id, letters(97)), invalidCommandID);
    EXPECT_EQ(with(&Command::title, QString(513, u'é')), invalidCommandTitle);
    EXPECT_EQ(with(&Command::subtitle, u" "_s), valid);
    EXPECT_EQ(with(&Command::subtitle, letters(2049)), invalidMetadata);
    EXPECT_EQ(with(&Command::keywords, QStringList(32, letters(512))), valid);
    EXPECT_EQ(with(&Command::keywords, QStringList(33, u"a"_s)), invalidMetadata);
    EXPECT_EQ(with(&Command::aliases, {u" "_s}), invalidMetadata);
    for (const QString& path : {u"main.ts"_s, u"../main.js"_s, u"/main.js"_s, u"js"_s, u"a\0.js"_s})
        EXPECT_EQ(with(&Command::entrypoint, path), invalidEntrypoint) << path.toStdString();
    EXPECT_EQ(with(&Command::timeoutMilliseconds, 99), invalidTimeout);
    EXPECT_EQ(with(&Command::maxResponseBytes, 524'289), invalidResponseLimit);
}

TEST(ExtensionSDKProtocolTests, requestIsCheckedBeforeItIsSentAndWhereItArrives)
{
    const auto sound = decoded<ExtensionSDKHostRequestV1>(requestDocument);
    const auto with = [&]<typename Record, typename Value>(
                          Value Record::*field, const std::type_identity_t<Value>& value) {
        ExtensionSDKHostRequestV1 request = sound;
        if constexpr (std::same_as<Record, ExtensionSDKHostRequestV1>)
            request.*field = value;
        else
            request.invocation.*field = value;
        return errorIn(request);
    };
    using Request = ExtensionSDKHostRequestV1;
    using Invocation = ExtensionSDKInvocationRequestV1;
    EXPECT_EQ(errorIn(sound), valid);
    EXPECT_EQ(with(&Request::hostProtocolVersion, 2), unsupportedProtocol);
    for (const QString& root : {u"folder"_s, u"/a\0b"_s, u'/' + letters(4096)})
        EXPECT_EQ(with(&Request::extensionRootPath, root), invalidEntrypoint);
    EXPECT_EQ(with(&Request::entrypoint, u"main.py"_s), invalidEntrypoint);
    EXPECT_EQ(with(&Request::timeoutMilliseconds, 30'001), invalidTimeout);
    EXPECT_EQ(with(&Request::maxResponseBytes, 1023), invalidResponseLimit);
    EXPECT_EQ(with(&Invocation::protocolVersion, 2), unsupportedProtocol);
    EXPECT_EQ(with(&Invocation::requestID, u"1"_s), invalidRequestID);
    EXPECT_EQ(with(&Invocation::extensionID, u"1"_s), invalidCommandID);
    EXPECT_EQ(with(&Invocation::query, QString(8192, u'é')), valid);
    EXPECT_EQ(with(&Invocation::query, letters(16'385)), invalidQuery);
}

TEST(ExtensionSDKProtocolTests, answerMustFitItsRequestAndItself)
{
    using Answer = ExtensionSDKInvocationResponseV1;
    using Response = ExtensionSDKHostResponseV1;
    using enum ExtensionSDKHostExecutionStatus;
    constexpr auto error = ExtensionSDKInvocationStatus::error;
    const auto request = Json::decode<ExtensionSDKHostRequestV1>(requestDocument);
    const auto response = decoded<Response>(responseDocument);
    EXPECT_EQ(errorIn(response, request), valid);

    const auto row = [](const QString& title) { return ExtensionSDKResultV1{.title = title}; };
    const struct {
        Answer answer;
        std::optional<ExtensionSDKValidationError> expected;
    } answers[] = {
        {{.requestID = u"req-1"_s, .message = letters(100'000)}, valid},
        {{.protocolVersion = 2, .requestID = u"req-2"_s}, unsupportedProtocol},
        {{.requestID = u"req-2"_s}, responseMismatch},
        {{.requestID = u"req-1"_s, .results = {32, row(letters(8192))}}, valid},
        {{.requestID = u"req-1"_s, .results = {33, row(u"a"_s)}}, invalidResultCount},
        {{.requestID = u"req-1"_s, .results = {row(u"a"_s), row(u" "_s)}}, invalidResult},
        {{.requestID = u"req-1"_s, .results = {{.title = u"a"_s, .copyText = letters(8193)}}}, invalidResult},
        {{.requestID = u"req-1"_s, .status = error, .message = u"No"_s}, valid},
        {{.requestID = u"req-1"_s, .status = error}, invalidResult},
        {{.requestID = u"req-1"_s, .status = error, .message = u" "_s}, invalidResult},
        {{.requestID = u"req-1"_s, .status = error, .results = {row(u"a"_s)}, .message = u"No"_s}, invalidResult},
    };
    for (const auto& [answer, expected] : answers) {
        EXPECT_EQ(errorIn(answer, request.invocation), expected) << Json::encode(answer).left(200).constData();
        EXPECT_EQ(errorIn(Response{.requestID = u"req-1"_s, .status = success, .response = answer}, request), expected);
    }

    const struct {
        Response response;
        std::optional<ExtensionSDKValidationError> expected;
    } responses[] = {
        {{.requestID = u"req-1"_s, .status = timedOut, .message = letters(8192)}, valid},
        {{.requestID = u"req-1"_s, .status = rejected, .message = letters(8193)}, invalidResult},
        {{.requestID = u"req-1"_s, .status = failed}, invalidResult},
        {{.requestID = u"req-1"_s, .status = failed, .response = response.response, .message = u"No"_s}, invalidResult},
        {{.requestID = u"req-1"_s, .status = success}, invalidResult},
        {{.requestID = u"req-1"_s, .status = success, .response = response.response, .message = u""_s}, invalidResult},
        {{.requestID = u"req-2"_s, .status = failed, .message = u"No"_s}, responseMismatch},
        {{.hostProtocolVersion = 2, .requestID = u"req-2"_s}, unsupportedProtocol},
    };
    for (const auto& [wrong, expected] : responses)
        EXPECT_EQ(errorIn(wrong, request), expected) << Json::encode(wrong).left(200).constData();
}

TEST(ExtensionSDKProtocolTests, commandBecomesOneOfTheLauncher)
{
    auto extension = Json::decode<ExtensionSDKManifestV1>(manifestDocument);
    EXPECT_EQ(Json::encode(descriptor(extension, extension.commands.first())),
        QByteArray(R"({"actions":[{"id":"run","keyboardHint":"↩","title":"Run"}],"aliases":["tc"],)"
                   R"("arguments":[{"isRequired":false,"name":"query","placeholder":"Optional query"}],)"
                   R"("iconName":"shippingbox.and.arrow.backward","id":"sdk.my.tools.title-case",)"
                   R"("keywords":["Words","Tools","sdk","extension"],"permissionRequirements":["none"],)"
                   R"("subtitle":"SDK · Tools","title":"Title Case"})"));
    extension.commands.first().subtitle = u""_s;
    extension.commands.first().acceptsQuery = false;
    EXPECT_EQ(descriptor(extension, extension.commands.first()).subtitle, u""_s);
    EXPECT_TRUE(descriptor(extension, extension.commands.first()).arguments.isEmpty());
}
