#include "Catalogs/SDKExtensionImport.h"
#include "DravlinExtensions/Catalogs/SDKExtensionTesting.h"
#include "Support/FullDisk.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

class SDKExtensionCatalogTests : public SDKExtensionTesting {
protected:
    SDKExtensionCatalog catalog{paths};
};

QString idsOf(const QList<SDKExtensionRuntimeCommand>& commands)
{
    QStringList ids;
    for (const SDKExtensionRuntimeCommand& command : commands)
        ids.append(command.descriptor.id.rawValue.sliced("sdk."_L1.size()));
    return ids.join(u' ');
}

QString idsOf(const QList<SDKExtensionSummary>& extensions)
{
    QStringList ids;
    std::ranges::transform(extensions, std::back_inserter(ids), &SDKExtensionSummary::id);
    return ids.join(u' ');
}

}

TEST_F(SDKExtensionCatalogTests, faultCostsTheWholeExtension)
{
    const auto installed = [&](const QString& id, const QString& entrypoint) {
        ExtensionSDKManifestV1 declared = manifest(id, u"c1"_s);
        declared.commands.append(declared.commands.first());
        declared.commands.last().id = u"c2"_s;
        declared.commands.last().entrypoint = entrypoint;
        return install(declared);
    };
    const auto pad = [](const QString& path, qsizetype size) { Files::write(path, QByteArray(size, ' ')); };
    pad(installed(u"sound10"_s, u"lib/largest.js"_s).filePath(u"lib/largest.js"_s), 1'048'576);
    installed(u"Sound2"_s, u"main.mjs"_s);

    pad(installed(u"large"_s, u"b.js"_s).filePath(u"b.js"_s), 1'048'577);
    installed(u"missing"_s, u"b.js"_s).remove(u"b.js"_s);
    QDir folderInstead = installed(u"folder"_s, u"b.js"_s);
    ASSERT_TRUE(folderInstead.remove(u"b.js"_s) && folderInstead.mkdir(u"b.js"_s));
    QDir link = installed(u"link"_s, u"b.js"_s);
    ASSERT_TRUE(link.remove(u"b.js"_s) && QFile::link(u"main.mjs"_s, link.filePath(u"b.js"_s)));
    QDir linkedFolder = installed(u"linkedFolder"_s, u"lib/b.js"_s);
    ASSERT_TRUE(linkedFolder.rename(u"lib"_s, u"real"_s) && QFile::link(u"real"_s, linkedFolder.filePath(u"lib"_s)));
    write(paths.sdkExtensionsPath + "/z"_L1, manifest(u"link"_s)); // the first with an identifier has it
    installed(u"script"_s, u"b.sh"_s);

    const SDKExtensionCatalogSnapshot snapshot = catalog.snapshot();
    EXPECT_EQ(idsOf(snapshot.extensions), u"Sound2 sound10"_s);
    EXPECT_EQ(idsOf(snapshot.commands), u"Sound2.c1 Sound2.c2 sound10.c1 sound10.c2"_s);
    EXPECT_EQ(snapshot.leftOut.size(), 7);
}

TEST_F(SDKExtensionCatalogTests, offersAllCommandsOfAnExtensionOrNone)
{
    const auto installMany = [&](const QString& id, int count) {
        ExtensionSDKManifestV1 declared = manifest(id);
        declared.commands = QList<ExtensionSDKCommandManifest>(count, declared.commands.first());
        for (int number = 0; number < count; ++number)
            declared.commands[number].id = u"c%1"_s.arg(number);
        install(declared);
    };
    install(manifest(u"a"_s, u"b.c"_s));
    install(manifest(u"a.b"_s, u"c"_s)); // that would be "a.b.c" too
    for (int number = 1; number <= 7; ++number)
        installMany(u"e%1"_s.arg(number), 64);
    installMany(u"e8"_s, 64); // one too many
    installMany(u"e9"_s, 63);

    const SDKExtensionCatalogSnapshot snapshot = catalog.snapshot();
    EXPECT_EQ(snapshot.extensions.size(), 11);
    EXPECT_EQ(snapshot.commands.size(), 512);
    EXPECT_TRUE(hasCommandOf(snapshot, u"e9"_s));
    EXPECT_EQ(snapshot.leftOut, (QStringList{u"a.b: duplicateCommandID"_s, u"e8: invalidCommandCount"_s}));
}

TEST_F(SDKExtensionCatalogTests, quarantineEndsByItself)
{
    const Date start = currentDate();
    install(manifest(u"bad"_s));
    catalog.snapshot(start);
    for (int failure = 0; failure < 3; ++failure)
        catalog.recordFailure(u"bad"_s, {}, start);
    EXPECT_EQ(idsOf(catalog.snapshot(start + 899s).commands), u""_s);
    EXPECT_TRUE(catalog.snapshot(start + 899s).extension(u"bad"_s)->isQuarantined);
    EXPECT_EQ(idsOf(catalog.snapshot(start + 900s).commands), u"bad.c"_s);
}

TEST_F(SDKExtensionCatalogTests, changeThatCannotBeSavedDoesNotHold)
{
    const SDKExtensionPublisherDescriptor known =
        catalog.inspectSignedPackage(packageOf(publisher.sign(manifest(u"s"_s), {}))).publisher;
    const FixturePublisher other(u"com.other"_s, u"Other"_s);
    const SDKExtensionPublisherDescriptor stranger =
        catalog.inspectSignedPackage(packageOf(other.sign(manifest(u"t"_s), {}))).publisher;
    catalog.trustPublisher(known);
    catalog.importSignedPackage(folder.filePath(u"s.dravlinext"_s));

    const auto trustError = [](auto work) { return errorOf<SDKExtensionSignedPackageError>(work); };
    withFullDisk(0, [&] {
        EXPECT_FALSE(catalog.setEnabled(u"s"_s, false));
        EXPECT_EQ(trustError([&] { catalog.revokePublisherTrust(known.id); }),
            SDKExtensionSignedPackageError::trustStoreWriteFailed);
        EXPECT_EQ(trustError([&] { catalog.trustPublisher(stranger); }),
            SDKExtensionSignedPackageError::trustStoreWriteFailed);
    });
    EXPECT_FALSE(catalog.isPublisherTrusted(stranger));
    EXPECT_EQ(idsOf(catalog.reload().commands), u"s.c"_s);

    catalog.trustPublisher(known); // the next good save doesn't bring it back
    SDKExtensionCatalog restarted(paths);
    EXPECT_FALSE(restarted.isPublisherTrusted(stranger));
    EXPECT_EQ(idsOf(restarted.reload().commands), u"s.c"_s);
}

TEST_F(SDKExtensionCatalogTests, recordsOfANewerDravlinArePutAside)
{
    install(manifest(u"e"_s));
    const QByteArray newer = R"({"disabledExtensionIDs":["e"],"formatVersion":2})";
    Files::write(paths.settingsPath, newer);
    EXPECT_TRUE(catalog.snapshot().extension(u"e"_s)->isEnabled);
    EXPECT_EQ(Files::read(paths.settingsPath, 1000), newer);

    EXPECT_FALSE(catalog.setEnabled(u"unknown"_s, false));
    withFullDisk(0, [&] { EXPECT_FALSE(catalog.setEnabled(u"e"_s, false)); });
    EXPECT_EQ(Files::read(paths.settingsPath, 1000), newer);
    EXPECT_TRUE(catalog.setEnabled(u"e"_s, false));
    EXPECT_TRUE(catalog.setEnabled(u"e"_s, false)); // this time it is ours
    const QDir root = QFileInfo(paths.settingsPath).dir();
    const QStringList aside = root.entryList({u"sdk-extension-settings-v1.json.unusable-*"_s});
    ASSERT_EQ(aside.size(), 1);
    EXPECT_EQ(Files::read(root.filePath(aside.first()), 1000), newer);
    EXPECT_FALSE(SDKExtensionCatalog(paths).snapshot().extension(u"e"_s)->isEnabled);
}

TEST_F(SDKExtensionCatalogTests, remembersAHundredAndTwentyEight)
{
    SDKExtensionSettingsDocument settings;
    SDKExtensionPublisherTrustDocument trust;
    for (int number = 0; number < 128; ++number) {
        settings.disabledExtensionIDs.insert(QString::number(number));
        trust.records.insert(QString::number(number), {{}, {}, u"key"_s, {}, currentDate()});
    }
    install(manifest(u"e"_s));
    Files::write(paths.settingsPath, Json::encode(settings));
    Files::write(paths.publisherTrustPath, Json::encode(trust));

    EXPECT_FALSE(catalog.setEnabled(u"e"_s, false));
    const auto errorOfTrusting = [&](const SDKExtensionPublisherDescriptor& descriptor) {
        return errorOf<SDKExtensionSignedPackageError>([&] { catalog.trustPublisher(descriptor); });
    };
    EXPECT_EQ(errorOfTrusting({u"new"_s, {}, {}, {}}), SDKExtensionSignedPackageError::trustStoreFull);
    EXPECT_EQ(errorOfTrusting({u"7"_s, {}, u"other"_s, {}}), SDKExtensionSignedPackageError::publisherKeyMismatch);
    EXPECT_EQ(errorOfTrusting({u"7"_s, {}, u"key"_s, u"print"_s}), std::nullopt);
    for (const QString& key : {u"key"_s, u"other"_s})
        EXPECT_FALSE(catalog.isPublisherTrusted({u"7"_s, {}, key, u"another"_s}));
    EXPECT_TRUE(catalog.revokePublisherTrust(u"7"_s));
    EXPECT_FALSE(catalog.revokePublisherTrust(u"7"_s));
}

TEST_F(SDKExtensionCatalogTests, findsACommandByALabelBeforeAnArgument)
{
    ExtensionSDKManifestV1 greeting = manifest(u"e"_s, u"greet"_s);
    greeting.commands.first().acceptsQuery = true;
    install(greeting);
    const auto argumentIn = [snapshot = catalog.snapshot()](const QString& query) {
        const auto matches = snapshot.search(query, 10);
        EXPECT_EQ(matches.value(0).score, matches.isEmpty() ? 0 : 1075);
        return matches.value(0).invocationArgument;
    };
    EXPECT_EQ(argumentIn(u" GREET   Weekly "_s), u"Weekly"_s);
    EXPECT_EQ(argumentIn(u"greet "_s + QString(20'000, u'é')), QString(20'000, u'é')) << "which only the run refuses";
}

TEST_F(SDKExtensionCatalogTests, importsOnlyWhatTheCommandsRun)
{
    ExtensionSDKManifestV1 declared = manifest(u"e"_s);
    declared.commands.first().entrypoint = u"lib/inner/größe.js"_s;
    declared.commands.append(declared.commands.first());
    declared.commands.last().id = u"d"_s;
    const QDir source = write(folder.filePath(u"source"_s), declared);
    const QByteArray spaced = Json::encode(declared, Json::Layout::indented);
    Files::write(source.filePath(u"manifest.json"_s), spaced);
    Files::write(source.filePath(u"notes.txt"_s), "private");

    EXPECT_EQ(catalog.importExtension(source.path()).commandCount, 2);
    EXPECT_EQ(installed(), QStringList(u"e"_s));
    const QDir copy(paths.sdkExtensionsPath + "/e"_L1);
    EXPECT_EQ(copy.entryList(QDir::AllEntries | QDir::NoDotAndDotDot), (QStringList{u"lib"_s, u"manifest.json"_s}));
    EXPECT_EQ(Files::read(copy.filePath(u"manifest.json"_s), 10'000), spaced);
    EXPECT_TRUE(copy.exists(u"lib/inner/größe.js"_s));

    EXPECT_TRUE(catalog.setEnabled(u"e"_s, false));
    EXPECT_TRUE(QDir(copy).removeRecursively());
    EXPECT_TRUE(catalog.importExtension(source.path()).mayRun()) << "a new version runs";
}

TEST_F(SDKExtensionCatalogTests, refusedImportLeavesNothing)
{
    using enum SDKExtensionImportError;
    const QString source = write(folder.filePath(u"source"_s), manifest(u"e"_s)).path();
    const auto refusal = [&](const QString& path) {
        return errorOf<SDKExtensionImportError>([&] { catalog.importExtension(path); });
    };
    const QString link = folder.filePath(u"link"_s);
    QFile::link(source, link);
    EXPECT_EQ(errorOf<FileError>([&] { catalog.importExtension(folder.filePath(u"missing"_s)); }), FileError::notFound);
    EXPECT_EQ(refusal(link), invalidSource);
    EXPECT_EQ(refusal(link + u'/'), invalidSource);
    EXPECT_EQ(refusal(source + "/main.mjs"_L1), invalidSource);
    EXPECT_EQ(refusal(folder.path()), invalidManifest);
    try {
        catalog.importExtension(folder.path());
    } catch (const AnyError& error) {
        EXPECT_EQ(
            error.sentence(), u"This extension package could not be validated.\n“manifest.json” doesn’t exist."_s);
    }
    const auto reasonFor = [&](const QByteArray& unsound) {
        Files::write(folder.filePath(u"manifest.json"_s), unsound);
        try {
            catalog.importExtension(folder.path());
        } catch (const Error<SDKExtensionImportError>& error) {
            EXPECT_EQ(error.kind, invalidManifest);
            return error.sentence()->section(u'\n', 1);
        }
        return u"none"_s;
    };
    EXPECT_TRUE(reasonFor(R"({"capabilities":["script.execute"]})").startsWith(u"This is a script extension."_s));
    EXPECT_EQ(reasonFor(R"({"capabilities":["script.execute"],"runtime":"javascript-esm"})"),
        uR"(missingKey("schemaVersion"))"_s);
    EXPECT_EQ(withFullDisk(100, [&] { return refusal(source); }), installFailed);
    EXPECT_EQ(installed(), QStringList());

    QDir().mkdir(paths.sdkExtensionsPath + "/e"_L1);
    EXPECT_EQ(refusal(source), duplicateExtension);
    write(paths.sdkExtensionsPath + "/other name"_L1, manifest(u"e"_s));
    QDir().rmdir(paths.sdkExtensionsPath + "/e"_L1);
    EXPECT_EQ(refusal(source), duplicateExtension);
    EXPECT_EQ(installed(), QStringList(u"other name"_s));
}

TEST_F(SDKExtensionCatalogTests, signedPackageIsInstalledWithItsOriginOrNotAtAll)
{
    struct Exchanging : SDKExtensionCatalog {
        using SDKExtensionCatalog::installPackage;
        using SDKExtensionCatalog::SDKExtensionCatalog;
    } exchanging(paths);
    const QString package = packageOf(publisher.sign(manifest(u"signed"_s), "1"));
    const SDKExtensionPackageInspection inspection = exchanging.inspectSignedPackage(package);
    exchanging.trustPublisher(inspection.publisher);

    write(package + "/payload"_L1, manifest(u"exchanged"_s));
    EXPECT_EQ(errorOf<SDKExtensionSignedPackageError>([&] { exchanging.installPackage(inspection); }),
        SDKExtensionSignedPackageError::payloadMismatch);
    writeManifest(package + "/payload"_L1, inspection.manifest); // now only the script is another
    EXPECT_EQ(errorOf<SDKExtensionImportError>([&] { exchanging.installPackage(inspection); }),
        SDKExtensionImportError::installFailed);
    Files::write(package + "/payload/main.mjs"_L1, "1");
    const auto onFullDisk = [&] { // the copies still fit
        return withFullDisk(
            400, [&] { return errorOf<SDKExtensionImportError>([&] { exchanging.installPackage(inspection); }); });
    };
    EXPECT_EQ(onFullDisk(), SDKExtensionImportError::installFailed);
    EXPECT_EQ(installed(), QStringList());
    EXPECT_TRUE(exchanging.reload().extensions.isEmpty());

    const SDKExtensionSummary summary = exchanging.installPackage(inspection);
    EXPECT_EQ(summary.publisher, inspection.publisher);
    EXPECT_TRUE(summary.mayRun());

    EXPECT_TRUE(QDir(summary.rootPath).removeRecursively());
    const SDKExtensionSummary local =
        exchanging.importExtension(write(folder.filePath(u"source"_s), manifest(u"signed"_s)).path());
    EXPECT_FALSE(local.isSignedPackage());
    EXPECT_TRUE(local.mayRun()) << "it isn't held against what came before it";
}
