#include "Gallery/ExtensionSDKGallery.h"

#include "SDK/ExtensionSDKPackage.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using enum ExtensionSDKGalleryValidationError;

namespace {

constexpr std::nullopt_t valid = std::nullopt;

QString digest() { return QString(64, u'a'); }
QString base64(qsizetype size) { return QString::fromLatin1(QByteArray(size, '\xff').toBase64()); }
ExtensionSDKPublisherIdentityV1 publisher() { return {u"com.old-mill"_s, u"Old Mill"_s, base64(32)}; }

template <typename Document>
std::optional<ExtensionSDKGalleryValidationError> errorIn(const Document& document)
{
    return errorOf<ExtensionSDKGalleryValidationError>([&] { ExtensionSDKGalleryV1::validate(document); });
}

ExtensionSDKGalleryEntryV1 soundEntry(const QString& id = u"com.old-mill.tides"_s)
{
    return {id, u" Tide Tables "_s, u"1.0"_s, u""_s, publisher(), 1,
        {u"HTTPS://Gallery.example:443/tides.json?v=1"_s, 16'777'216, digest()}};
}

// A package of these files, with a payload that fits it.
ExtensionSDKGalleryEnvelopeV1 envelopeOf(const QList<std::pair<QString, qsizetype>>& files)
{
    ExtensionSDKGalleryEnvelopeV1 envelope{
        1, {{1, u"com.old-mill.tides"_s, u"1.0"_s, publisher(), {}}, u"ed25519"_s, base64(64)}, {}};
    for (const auto& [path, size] : files) {
        envelope.package.statement.files.append({path, size, digest()});
        envelope.payload.prepend({path, base64(size)});
    }
    return envelope;
}

}

TEST(ExtensionSDKGalleryTests, namesTheFirstRuleThatAnIndexBreaks)
{
    const auto errorAfter = [](auto change) {
        ExtensionSDKGalleryEntryV1 entry = soundEntry();
        change(entry);
        return errorIn(ExtensionSDKGalleryIndexV1{1, {entry}});
    };
    const std::pair<std::optional<ExtensionSDKGalleryValidationError>, void (*)(ExtensionSDKGalleryEntryV1&)> cases[] =
        {
            {valid, [](auto&) {}},
            {invalidEntryID, [](auto& entry) { entry.id = u"a/b"_s; }},
            {invalidEntryID, [](auto& entry) { entry.id = QString(121, u'a'); }},
            {invalidName, [](auto& entry) { entry.name = u" \n"_s; }},
            {invalidName, [](auto& entry) { entry.name = QString(171, u'東'); }},
            {valid, [](auto& entry) { entry.version = u"../../1.0"_s; }},
            {invalidVersion, [](auto& entry) { entry.version = QString(129, u'1'); }},
            {valid, [](auto& entry) { entry.summary = QString(4096, u's'); }},
            {invalidSummary, [](auto& entry) { entry.summary = QString(4097, u's'); }},
            {invalidPublisher, [](auto& entry) { entry.publisher.id.clear(); }},
            {invalidPublisher, [](auto& entry) { entry.publisher.publicKeyBase64.chop(1); }},
            {invalidMinimumBuild, [](auto& entry) { entry.minimumDravlinBuild = 0; }},
            {invalidArtifactURL,
                [](auto& entry) {
                    entry.artifact = {u"http://gallery.example/"_s, 0, {}};
                }},
            {invalidArtifactSize, [](auto& entry) { entry.artifact.sizeBytes = 0; }},
            {invalidArtifactSize, [](auto& entry) { entry.artifact.sizeBytes = 16'777'217; }},
            {invalidArtifactDigest, [](auto& entry) { entry.artifact.sha256 = digest().toUpper(); }},
        };
    for (const auto& each : cases)
        EXPECT_EQ(errorAfter(each.second), each.first) << &each - cases;

    ExtensionSDKGalleryIndexV1 full{1, {}};
    EXPECT_EQ(errorIn(full), valid);
    while (full.entries.size() < 256)
        full.entries.append(soundEntry(QString::number(full.entries.size())));
    EXPECT_EQ(errorIn(full), valid);
    full.entries.append(full.entries.first());
    EXPECT_EQ(errorIn(full), tooManyEntries);
    full.entries.removeFirst();
    full.entries.first().id = u"0"_s;
    EXPECT_EQ(errorIn(full), duplicateEntryID);
    EXPECT_EQ(errorIn(ExtensionSDKGalleryIndexV1{2, full.entries + full.entries}), unsupportedSchema);
}

TEST(ExtensionSDKGalleryTests, trustsAddressesOfOneServerOverHTTPS)
{
    const auto address = [](const QString& text) { return Address::parse(text).value(); };
    const Address index = address(u"https://gallery.example/v1.json"_s);
    const std::tuple<QString, bool, bool> cases[] = {
        {u"HTTPS://GALLERY.example:443/a?b"_s, true, true},
        {u"https://gallery.example/#"_s, false, true},
        {u"https://user@gallery.example/"_s, false, true},
        {u"https://gallery.example:8443/"_s, false, false},
        {u"http://gallery.example/"_s, false, false},
        {u"https://gallery.example.org/"_s, true, false},
        {u"https:///a"_s, false, false},
        {u"/a"_s, false, false},
    };
    for (const auto& [text, isSafe, isSameOrigin] : cases) {
        EXPECT_EQ(ExtensionSDKGalleryV1::isSafeHTTPSURL(address(text)), isSafe) << text.toStdString();
        EXPECT_EQ(ExtensionSDKGalleryV1::sameOrigin(index, address(text)), isSameOrigin) << text.toStdString();
    }
}

TEST(ExtensionSDKGalleryTests, takesAnEnvelopeWhosePayloadIsWhatWasSigned)
{
    const auto sound = envelopeOf({{u"manifest.json"_s, 3}, {u"lib/é.mjs"_s, 0}});
    const std::pair<std::optional<ExtensionSDKGalleryValidationError>, void (*)(ExtensionSDKGalleryEnvelopeV1&)>
        cases[] = {
            {valid, [](auto&) {}},
            {valid, [](auto& envelope) { envelope.payload[0].path = u"lib/e\u0301.mjs"_s; }},
            {unsupportedEnvelope,
                [](auto& envelope) {
                    envelope = {2, {}, {}};
                }},
            {payloadInventoryMismatch, [](auto& envelope) { envelope.package.signatureAlgorithm = u"rsa"_s; }},
            {payloadCount,
                [](auto& envelope) {
                    envelope.payload = {{u"/"_s, {}}};
                }},
            {payloadPath, [](auto& envelope) { envelope.payload[0].path = u"../manifest.json"_s; }},
            {duplicatePayloadPath, [](auto& envelope) { envelope.payload[1] = envelope.payload[0]; }},
            {payloadInventoryMismatch, [](auto& envelope) { envelope.payload[0].path = u"Manifest.json"_s; }},
            {payloadEncoding, [](auto& envelope) { envelope.payload[1].base64 = u"////\n"_s; }},
            {payloadSizeMismatch, [](auto& envelope) { envelope.payload[1].base64 = base64(4); }},
        };
    for (const auto& each : cases) {
        ExtensionSDKGalleryEnvelopeV1 envelope = sound;
        each.second(envelope);
        EXPECT_EQ(errorIn(envelope), each.first) << &each - cases;
    }

    QList<std::pair<QString, qsizetype>> files = {{u"manifest.json"_s, 1'048'576}};
    while (files.size() < 16)
        files.append({QString::number(files.size()), 1'048'576});
    EXPECT_EQ(errorIn(envelopeOf(files)), valid);
    EXPECT_EQ(errorIn(envelopeOf(files + QList<std::pair<QString, qsizetype>>{{u"one"_s, 1}})), payloadSizeMismatch);
}
