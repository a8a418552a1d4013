#include "DravlinExtensions/Catalogs/SDKExtensionTesting.h"

using namespace Qt::StringLiterals;
using namespace SDKExtensionPackageVerifier;
using enum SDKExtensionSignedPackageError;

namespace {

class SDKExtensionPackageVerifierTests : public SDKExtensionTesting {
protected:
    static std::optional<SDKExtensionSignedPackageError> refusalOf(const QString& package)
    {
        return errorOf<SDKExtensionSignedPackageError>([&] { inspect(package); });
    }

    const SignedExtension sound = publisher.sign(manifest(u"e"_s), "script");
};

}

TEST_F(SDKExtensionPackageVerifierTests, changeOfWhatIsSignedIsNoticed)
{
    SignedExtension reordered = sound;
    std::ranges::reverse(reordered.package.statement.files);
    for (const SignedExtension& extension : {sound, reordered}) {
        const SDKExtensionPackageInspection inspection = inspect(packageOf(extension));
        EXPECT_EQ(inspection.packageFiles.first().path, u"main.mjs"_s);
        EXPECT_EQ(inspection.publisher.name, u"Old Mill"_s);
    }

    const FixturePublisher other(u"com.old-mill"_s, u"Old Mill"_s);
    const auto withOtherStart = [](QString text) { return text.replace(0, 1, text.startsWith(u'0') ? u'1' : u'0'); };
    const std::function<void(ExtensionSDKPackageManifestV1&)> changes[] = {
        [&](auto& package) { package.statement.extensionID += u'2'; },
        [&](auto& package) { package.statement.extensionVersion += u' '; },
        [&](auto& package) { package.statement.publisher.id += u'2'; },
        [&](auto& package) { package.statement.publisher.name = u"Old mill"_s; },
        [&](auto& package) { package.statement.publisher = other.identity(); },
        [&](auto& package) { package.statement.files[1].path += u'2'; },
        [&](auto& package) { package.statement.files[1].byteCount += 1; },
        [&](auto& package) { package.statement.files[1].sha256 = withOtherStart(package.statement.files[1].sha256); },
        [&](auto& package) { package.signatureBase64 = withOtherStart(package.signatureBase64); },
    };
    for (const auto& change : changes) {
        SignedExtension changed = sound;
        change(changed.package);
        EXPECT_EQ(refusalOf(packageOf(changed)), invalidSignature) << Json::encode(changed.package).toStdString();
    }
}

TEST_F(SDKExtensionPackageVerifierTests, payloadIsWhatTheStatementLists)
{
    const auto refusalAfter = [&](const std::function<void(QDir & payload)>& change) {
        QDir payload(packageOf(sound) + "/payload"_L1);
        change(payload);
        return refusalOf(QFileInfo(payload.path()).path());
    };
    const auto writing = [](const QString& name, const QByteArray& contents) {
        return [=](QDir& payload) { Files::write(payload.filePath(name), contents); };
    };
    EXPECT_EQ(refusalAfter(writing(u"unlisted.js"_s, "x")), std::nullopt);
    EXPECT_EQ(refusalAfter(writing(u"main.mjs"_s, "scripT")), payloadMismatch);
    EXPECT_EQ(refusalAfter(writing(u"main.mjs"_s, "script ")), payloadMismatch);
    EXPECT_EQ(refusalAfter([](QDir& payload) { payload.remove(u"main.mjs"_s); }), payloadMismatch);
    EXPECT_EQ(refusalAfter([](QDir& payload) {
        payload.rename(u"main.mjs"_s, u"a"_s);
        QFile::link(u"a"_s, payload.filePath(u"main.mjs"_s));
    }),
        payloadMismatch);

    // Signed, but not what the manifest says.
    ExtensionSDKManifestV1 declared = manifest(u"e"_s);
    declared.commands.append(declared.commands.first());
    declared.commands.last().id = u"d"_s;
    EXPECT_EQ(refusalOf(packageOf(publisher.sign(declared, {}))), std::nullopt);
    declared.commands.last().entrypoint = u"unlisted.js"_s;
    EXPECT_EQ(refusalOf(packageOf(publisher.sign(declared, {}))), payloadMismatch);
    EXPECT_EQ(refusalOf(packageOf(publisher.sign(fixtureManifest(u"e"_s, u" "_s, u"c"_s), {}))), payloadMismatch);
}

TEST_F(SDKExtensionPackageVerifierTests, packageIsAFolderOfItsOwnKind)
{
    const QString package = packageOf(sound);
    const QString capital = folder.filePath(u"e.DRAVLINEXT"_s);
    const QString manifestPath = capital + "/package.json"_L1;
    ASSERT_TRUE(QDir().rename(package, capital));
    EXPECT_EQ(refusalOf(capital + u'/'), std::nullopt);
    EXPECT_EQ(errorOf<FileError>([&] { inspect(package); }), FileError::notFound);
    QFile::link(capital, package);
    EXPECT_EQ(refusalOf(package), invalidPackage);
    EXPECT_EQ(refusalOf(capital + "/payload"_L1), invalidPackage);

    const QByteArray document = Files::read(manifestPath, 10'000);
    Files::write(manifestPath, document.leftJustified(262'144));
    EXPECT_EQ(refusalOf(capital), std::nullopt);
    Files::write(manifestPath, document.leftJustified(262'145));
    EXPECT_EQ(refusalOf(capital), invalidPackage);
    Files::write(manifestPath, document);

    ASSERT_TRUE(QDir().rename(capital + "/payload"_L1, capital + "/moved"_L1));
    EXPECT_EQ(errorOf<FileError>([&] { inspect(capital); }), FileError::notFound);
    QFile::link(u"moved"_s, capital + "/payload"_L1);
    EXPECT_EQ(refusalOf(capital), invalidPackage);
}

TEST_F(SDKExtensionPackageVerifierTests, fingerprintIsShownInGroups)
{
    EXPECT_EQ(fingerprintDisplay(u"0123456789"_s), u"0123 4567 89"_s);
    EXPECT_EQ(fingerprintDisplay({}), u""_s);
}
