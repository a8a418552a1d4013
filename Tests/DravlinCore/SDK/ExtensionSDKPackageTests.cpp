#include "SDK/ExtensionSDKPackage.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using namespace ExtensionSDKPackageV1;

namespace {

QString digest() { return QString(64, u'a'); }
QString base64(qsizetype size) { return QString::fromLatin1(QByteArray(size, '\xff').toBase64()); }

ExtensionSDKPackageManifestV1 soundManifest()
{
    return {{1, u"9.my-tools_A"_s, u" 1 "_s, {u".quenzel"_s, u"Zoë"_s, base64(32)},
                {{u"manifest.json"_s, 1'048'576, digest()}, {u"lib/a.b/é.mjs"_s, 0, digest()}}},
        u"ed25519"_s, base64(64)};
}

}

TEST(ExtensionSDKPackageTests, namesTheFirstRuleThatIsBroken)
{
    using enum ExtensionSDKPackageValidationError;
    constexpr std::nullopt_t valid = std::nullopt;
    const auto errorAfter = [](auto change) {
        ExtensionSDKPackageManifestV1 manifest = soundManifest();
        change(manifest, manifest.statement);
        return errorOf<ExtensionSDKPackageValidationError>([&] { validate(manifest); });
    };
    EXPECT_EQ(errorAfter([](auto&, auto&) {}), valid);
    EXPECT_EQ(errorAfter([](auto&, auto& statement) { statement = {2, {}, {}, {}, {}}; }), unsupportedFormat);

    const auto errorOfText = [&](auto field, const QString& text) {
        return errorAfter([&](auto& manifest, auto& statement) { field(manifest, statement) = text; });
    };
    const auto extensionID = [](auto&, auto& statement) -> QString& { return statement.extensionID; };
    const auto version = [](auto&, auto& statement) -> QString& { return statement.extensionVersion; };
    const auto publisherID = [](auto&, auto& statement) -> QString& { return statement.publisher.id; };
    const auto publisherName = [](auto&, auto& statement) -> QString& { return statement.publisher.name; };
    const auto publicKey = [](auto&, auto& statement) -> QString& { return statement.publisher.publicKeyBase64; };
    const auto algorithm = [](auto& manifest, auto&) -> QString& { return manifest.signatureAlgorithm; };
    const auto signature = [](auto& manifest, auto&) -> QString& { return manifest.signatureBase64; };

    EXPECT_EQ(errorOfText(extensionID, QString(120, u'a')), valid);
    for (const QString& id : {u""_s, u"a b"_s, u"é"_s, u"a/b"_s, u"a\n"_s, QString(121, u'a')}) {
        EXPECT_EQ(errorOfText(extensionID, id), invalidExtensionID) << id.toStdString();
        EXPECT_EQ(errorOfText(publisherID, id), invalidPublisherID) << id.toStdString();
    }
    EXPECT_EQ(errorOfText(version, QString(64, u'é')), valid);
    EXPECT_EQ(errorOfText(version, QString(64, u'é') + u' '), invalidExtensionVersion);
    EXPECT_EQ(errorOfText(version, u" \n\u2003"_s), invalidExtensionVersion);
    EXPECT_EQ(errorOfText(publisherName, QString(256, u'é')), valid);
    EXPECT_EQ(errorOfText(publisherName, QString(257, u'é')), invalidPublisherName);
    for (const QString& key : {base64(31), base64(33), base64(32).chopped(1), base64(32) + u'\n'})
        EXPECT_EQ(errorOfText(publicKey, key), invalidPublicKey) << key.toStdString();
    EXPECT_EQ(errorOfText(algorithm, u"Ed25519"_s), invalidSignatureAlgorithm);
    EXPECT_EQ(errorOfText(signature, base64(63)), invalidSignature);
}

TEST(ExtensionSDKPackageTests, listsFilesThatLieInThePayload)
{
    using enum ExtensionSDKPackageValidationError;
    constexpr std::nullopt_t valid = std::nullopt;
    const auto errorOfFiles = [](const QList<ExtensionSDKPackageFileV1>& files) {
        ExtensionSDKPackageManifestV1 manifest = soundManifest();
        manifest.statement.files = files;
        return errorOf<ExtensionSDKPackageValidationError>([&] { validate(manifest); });
    };
    const auto many = [](qsizetype count, qint64 size) {
        QList<ExtensionSDKPackageFileV1> files = {{u"manifest.json"_s, size, digest()}};
        while (files.size() < count)
            files.append({QString::number(files.size()), size, digest()});
        return files;
    };
    EXPECT_EQ(errorOfFiles({}), invalidFileCount);
    EXPECT_EQ(errorOfFiles(many(65, 1)), valid);
    EXPECT_EQ(errorOfFiles(many(66, 1)), invalidFileCount);
    EXPECT_EQ(errorOfFiles(many(64, 1'048'576)), valid);
    EXPECT_EQ(errorOfFiles(many(65, 1'048'576)), invalidFileSize);

    const auto errorWith = [&](const ExtensionSDKPackageFileV1& file) {
        return errorOfFiles({{u"manifest.json"_s, 1, digest()}, file});
    };
    for (const QString& path :
        {u""_s, u"/a"_s, u"~a"_s, u"a\\b"_s, u"a//b"_s, u"a/"_s, u"./a"_s, u"a/../b"_s, u"a\0b"_s})
        EXPECT_EQ(errorWith({path, 1, digest()}), invalidFilePath) << path.toStdString();
    EXPECT_EQ(errorWith({u"manifest.json"_s, -1, {}}), duplicateFilePath);
    EXPECT_EQ(errorOfFiles({{u"é"_s, 1, digest()}, {u"e\u0301"_s, 1, digest()}}), duplicateFilePath);
    EXPECT_EQ(errorWith({u"a"_s, -1, digest()}), invalidFileSize);
    EXPECT_EQ(errorWith({u"a"_s, 1'048'577, digest()}), invalidFileSize);
    for (const QString& wrong : {digest().toUpper(), digest().chopped(1), digest() + u'a', QString(64, u'g')})
        EXPECT_EQ(errorWith({u"a"_s, 1, wrong}), invalidDigest) << wrong.toStdString();
    EXPECT_EQ(errorOfFiles({{u"sub/manifest.json"_s, 1, digest()}}), missingManifest);
}

TEST(ExtensionSDKPackageTests, signsTheSameBytesInWhateverOrderTheFilesStand)
{
    // In the order of their composed forms' code points, which is neither that of their bytes nor that of UTF-16.
    const QStringList paths = {u"a/b"_s, u"f"_s, u"e\u0301"_s, u"\uff5e"_s, u"😀"_s};
    ExtensionSDKPackageStatementV1 statement = soundManifest().statement;
    statement.publisher.name = u"\"Zoë\" \\ 東京\n"_s;
    statement.files.clear();
    for (const QString& path : paths)
        statement.files.prepend({path, 7, u"0a"_s});
    const QByteArray file = R"({"byteCount":7,"path":"%1","sha256":"0a"})";
    QByteArrayList files;
    for (const QString& path : paths)
        files.append(QByteArray(file).replace("%1", path.toUtf8()));

    EXPECT_EQ(canonicalSigningData(statement),
        R"({"extensionID":"9.my-tools_A","extensionVersion":" 1 ","files":[)" + files.join(',')
            + R"(],"formatVersion":1,"publisher":{"id":".quenzel","name":"\"Zoë\" \\ 東京\n","publicKeyBase64":")"
            + base64(32).toLatin1() + R"("}})");
}
