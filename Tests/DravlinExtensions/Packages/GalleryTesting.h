#pragma once

#include "Base/Publisher.h"
#include "Fixtures/SDKExtensionFixture.h"
#include "Packages/SDKExtensionGalleryMaterializer.h"
#include "Support/TestServer.h"
#include "Support/Testing.h"

#include <QDir>
#include <QTemporaryDir>

// A gallery that offers one extension, and the folder that downloads go to.
struct TestGallery {
    const FixturePublisher publisher{QStringLiteral("com.old-mill"), QStringLiteral("Old\nMill")};
    const ExtensionSDKManifestV1 manifest = [] {
        const QString id = QStringLiteral("com.old-mill.tides");
        ExtensionSDKManifestV1 tides = fixtureManifest(id, QStringLiteral("Tide Tables"), QStringLiteral("next"));
        tides.version = QStringLiteral("../../1.0"); // any text may be a version
        tides.commands.first().entrypoint = QStringLiteral("lib/main.mjs");
        return tides;
    }();
    ExtensionSDKGalleryEnvelopeV1 envelope = publisher.sign(manifest, fixtureHandler("High at 7")).envelope();
    ExtensionSDKGalleryEntryV1 entry = galleryEntry(manifest, publisher, Json::encode(envelope));
    const TestServer::Secure host{Publisher::distributionHost.toString()};
    const QTemporaryDir folder;

    QString staging() const { return folder.filePath(QStringLiteral("caches/staging")); }
    QStringList staged() const
    {
        return QDir(staging()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    }
    SDKExtensionGalleryClient client(const SDKExtensionGalleryPatience& patience = {}) const
    {
        return SDKExtensionGalleryClient(SDKExtensionGalleryClient::officialIndexURL(), staging(), patience);
    }

    // Serves the index, and that artifact for any other address.
    TestServer::Script serving(const TestServer::Script& artifact) const { return serving({entry}, artifact); }
    static TestServer::Script serving(
        const QList<ExtensionSDKGalleryEntryV1>& entries, const TestServer::Script& artifact = {})
    {
        const auto index = TestServer::answering(200, Json::encode(ExtensionSDKGalleryIndexV1{1, entries}));
        return [=](const TestServer::Request& request, TestServer::Client& client) {
            (request.target == "/dravlin/extensions/gallery-v1.json" ? index : artifact)(request, client);
        };
    }
    TestServer::Script servingAll() const { return serving(TestServer::answering(200, Json::encode(envelope))); }
};
