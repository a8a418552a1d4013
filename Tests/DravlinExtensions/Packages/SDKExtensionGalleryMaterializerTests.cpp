#include "Base/Files.h"
#include "DravlinExtensions/Packages/GalleryTesting.h"

using namespace Qt::StringLiterals;
using enum SDKExtensionGalleryMaterializeError;
using SDKExtensionGalleryMaterializer::prepareReview;

namespace {

// As if the gallery had sent just that.
SDKExtensionGalleryDownload stage(const TestGallery& gallery, const ExtensionSDKGalleryEnvelopeV1& envelope)
{
    const QByteArray document = Json::encode(envelope);
    const QString path = gallery.staging() + "/download.json"_L1;
    Files::createFolder(gallery.staging());
    Files::write(path, document);
    return {galleryEntry(gallery.manifest, gallery.publisher, document), path};
}

}

TEST(SDKExtensionGalleryMaterializerTests, unpacksASignedPackageForAsLongAsItIsReviewed)
{
    const TestGallery gallery;
    const SDKExtensionGalleryDownload download = stage(gallery, gallery.envelope);
    {
        const SDKExtensionGalleryReview review = prepareReview(download), another = prepareReview(download);
        EXPECT_EQ(review.inspection.manifest, gallery.manifest);
        EXPECT_EQ(review.inspection.publisher.name, gallery.publisher.identity().name);
        EXPECT_TRUE(QFileInfo::exists(review.inspection.packagePath + "/payload/lib/main.mjs"_L1));
        EXPECT_EQ(gallery.staged().filter(u"review-"_s).size(), 2);
    }
    EXPECT_EQ(gallery.staged(), QStringList(u"download.json"_s));
}

TEST(SDKExtensionGalleryMaterializerTests, refusesWhatWasNotListedOrNotSigned)
{
    const TestGallery gallery;
    const std::pair<SDKExtensionGalleryMaterializeError, void (*)(ExtensionSDKGalleryEnvelopeV1&)> cases[] = {
        {invalidEnvelope, [](auto& envelope) { envelope.payload.first().path = u"../manifest.json"_s; }},
        {galleryIdentityMismatch, [](auto& envelope) { envelope.package.statement.publisher.name += u'!'; }},
        {galleryIdentityMismatch, [](auto& envelope) { envelope.package.statement.extensionVersion = u"1"_s; }},
        {packageVerificationFailed, [](auto& envelope) { envelope.payload.last().base64.replace(0, 4, u"AAAA"_s); }},
        {packageVerificationFailed,
            [](auto& envelope) {
                envelope.package.signatureBase64 = QString::fromLatin1(QByteArray(64, 'x').toBase64());
            }},
        {stagingFailed,
            [](auto& envelope) { // a name that no file can have
                envelope.payload.last().path = envelope.package.statement.files.last().path = QString(300, u'a');
            }},
    };
    for (const auto& each : cases) {
        ExtensionSDKGalleryEnvelopeV1 envelope = gallery.envelope;
        each.second(envelope);
        const SDKExtensionGalleryDownload download = stage(gallery, envelope);
        EXPECT_EQ(errorOf<SDKExtensionGalleryMaterializeError>([&] { prepareReview(download); }), each.first)
            << &each - cases;
        EXPECT_EQ(gallery.staged(), QStringList(u"download.json"_s));
    }
}
