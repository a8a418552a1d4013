#include "Extensions/ExtensionManifestValidator.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using namespace ExtensionManifestValidator;

namespace {

const QByteArray document =
    R"({"capabilities":["script.execute"],"commands":[{"acceptsQuery":true,"aliases":["cp"],"arguments":[],)"
    R"("executable":"bin/run","id":"copy-path","keywords":["Tools"],"maxOutputBytes":1024,"timeoutMilliseconds":100,)"
    R"("title":" Copy "}],"id":"my.tools","name":"Tools","schemaVersion":1,"version":"1"})";

QString letters(qsizetype count) { return QString(count, u'a'); }

}

TEST(ExtensionManifestTests, isReadStrictly)
{
    EXPECT_EQ(Json::encode(Json::decode<ExtensionManifestV1>(document)), document);
    const auto errorWith = [](const char* old, const char* changed) {
        return errorOf<JsonError>(
            [&] { Json::decode<ExtensionManifestV1>(QByteArray(document).replace(old, changed)); });
    };
    EXPECT_EQ(errorWith(R"("arguments":[],)", ""), JsonError::missingKey);
    EXPECT_EQ(errorWith("script.execute", "network"), JsonError::unknownValue);
}

TEST(ExtensionManifestTests, namesTheFirstRuleThatIsBroken)
{
    using enum ExtensionValidationError;
    constexpr std::nullopt_t valid = std::nullopt;
    const auto sound = Json::decode<ExtensionManifestV1>(document);
    const auto errorIn = [](const ExtensionManifestV1& manifest) {
        return errorOf<ExtensionValidationError>([&] { validate(manifest); });
    };
    const auto with = [&]<typename Record, typename Value>(
                          Value Record::*field, const std::type_identity_t<Value>& value) {
        ExtensionManifestV1 manifest = sound;
        if constexpr (std::same_as<Record, ExtensionManifestV1>)
            manifest.*field = value;
        else
            manifest.commands.first().*field = value;
        return errorIn(manifest);
    };
    const auto commands = [&](int count) {
        QList<ScriptCommandManifest> many(count, sound.commands.first());
        for (int number = 0; number < count; ++number)
            many[number].id += QString::number(number);
        return many;
    };
    using Manifest = ExtensionManifestV1;
    using Command = ScriptCommandManifest;

    EXPECT_EQ(errorIn({.schemaVersion = 2, .id = {}, .name = {}, .version = {}, .commands = {}}), unsupportedSchema);
    EXPECT_EQ(with(&Manifest::id, "Z9._-"_L1 + letters(115)), valid);
    for (const QString& id : {u""_s, u"9a"_s, u".a"_s, u"a b"_s, u"a/b"_s, u"é"_s, u"a\n"_s, u"a\0"_s, letters(121)})
        EXPECT_EQ(with(&Manifest::id, id), invalidExtensionID) << id.toStdString();
    EXPECT_EQ(with(&Manifest::name, u" 👩‍👩‍👧"_s + letters(119) + u'\n'), valid);
    EXPECT_EQ(with(&Manifest::name, letters(121)), invalidExtensionName);
    EXPECT_EQ(with(&Manifest::name, u" \u2028"_s), invalidExtensionName);
    EXPECT_EQ(with(&Manifest::version, letters(65)), invalidVersion);
    EXPECT_EQ(with(&Manifest::capabilities, {}), missingScriptExecutionCapability);
    EXPECT_EQ(with(&Manifest::commands, commands(64)), valid);
    EXPECT_EQ(with(&Manifest::commands, commands(65)), invalidCommandCount);
    EXPECT_EQ(with(&Manifest::commands, {}), invalidCommandCount);
    EXPECT_EQ(with(&Manifest::commands, commands(2) + commands(1)), duplicateCommandID);

    EXPECT_EQ(with(&Command::id, letters(97)), invalidCommandID);
    EXPECT_EQ(with(&Command::title, letters(161)), invalidCommandTitle);
    EXPECT_EQ(with(&Command::executable, u"..a/.b c/é~"_s), valid);
    for (const QString& path :
        {u""_s, u"/a"_s, u"~a"_s, u"a\\b"_s, u"a//b"_s, u"a/"_s, u"./a"_s, u"a/../b"_s, u"a\0b"_s})
        EXPECT_EQ(with(&Command::executable, path), invalidExecutablePath) << path.toStdString();
    EXPECT_EQ(with(&Command::arguments, QStringList(32, letters(4096))), valid);
    EXPECT_EQ(with(&Command::arguments, QStringList(33, QString())), invalidArguments);
    EXPECT_EQ(with(&Command::arguments, {letters(4097)}), invalidArguments);
    EXPECT_EQ(with(&Command::timeoutMilliseconds, 30'000), valid);
    EXPECT_EQ(with(&Command::maxOutputBytes, 1'048'576), valid);
    for (const qint64 time : {99, 30'001})
        EXPECT_EQ(with(&Command::timeoutMilliseconds, time), invalidTimeout);
    for (const qint64 bytes : {1023, 1'048'577})
        EXPECT_EQ(with(&Command::maxOutputBytes, bytes), invalidOutputLimit);
}

TEST(ExtensionManifestTests, commandBecomesOneOfTheLauncher)
{
    ScriptCommandManifest command = Json::decode<ExtensionManifestV1>(document).commands.first();
    EXPECT_EQ(Json::encode(descriptor(u"my.tools"_s, u"Tools"_s, command)),
        R"({"actions":[{"id":"run","title":"Run"}],"aliases":["cp"],)"
        R"("arguments":[{"isRequired":false,"name":"query","placeholder":"Text"}],"iconName":"terminal",)"
        R"("id":"extension.my.tools.copy-path","keywords":["Tools","Tools","extension","script"],)"
        R"("permissionRequirements":["none"],"subtitle":"Tools extension","title":" Copy "})");

    command.subtitle = u""_s;
    command.acceptsQuery = false;
    const CommandDescriptor plain = descriptor(u"my.tools"_s, u"Tools"_s, command);
    EXPECT_EQ(plain.subtitle, u""_s);
    EXPECT_TRUE(plain.arguments.isEmpty());
}
