#pragma once

#include "Catalogs/SDKExtensionSnapshot.h"
#include "Fixtures/SignedExtensionFixture.h"

// JavaScript extensions for the self-checks of their catalog.

// With one command, which has the extension's name and runs "main.mjs".
ExtensionSDKManifestV1 fixtureManifest(const QString& id, const QString& name, const QString& commandID);
// Answers every request with one row of that title.
QByteArray fixtureHandler(const QByteArray& title);

// Both make the folder, if need be.
void writeManifest(const QString& folder, const ExtensionSDKManifestV1& manifest);
void writePackage(const QString& folder, const SignedExtension& content);

bool hasCommandOf(const SDKExtensionCatalogSnapshot& snapshot, const QString& extensionID);
