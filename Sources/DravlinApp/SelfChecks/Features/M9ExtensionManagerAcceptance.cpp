#include "SelfChecks/Modes.h"

#include "Base/Files.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "Catalogs/SDKExtensionImport.h"
#include "Fixtures/SDKExtensionFixture.h"
#include "SelfChecks/Fixtures.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace {

enum class M9ExtensionManagerAcceptanceError {
    discoveryFailed,
    disableFailed,
    persistenceFailed,
    quarantineRecoveryFailed,
    importFailed,
    duplicateWasAccepted,
    unsafeImportWasAccepted
};
using enum M9ExtensionManagerAcceptanceError;

const QString managerOne = u"com.quenzel.sdk.manager-one"_s;
const QString managerTwo = u"com.quenzel.sdk.manager-two"_s;

void installFixture(const QString& id, const QString& name, const QString& commandID, const QString& folder)
{
    writeManifest(folder, fixtureManifest(id, name, commandID));
    Files::write(folder + "/main.mjs"_L1, fixtureHandler("ok"));
}

void checkDisabling(const SDKExtensionCatalogPaths& paths)
{
    SDKExtensionCatalog catalog(paths);
    const SDKExtensionCatalogSnapshot found = catalog.reload();
    require(found.extensions.size() == 2 && found.commands.size() == 2, discoveryFailed);

    require(catalog.setEnabled(managerOne, false), disableFailed);
    const SDKExtensionCatalogSnapshot snapshot = catalog.reload();
    const auto extension = snapshot.extension(managerOne);
    require(extension && !extension->isEnabled && !hasCommandOf(snapshot, managerOne), disableFailed);
}

void checkPersistence(SDKExtensionCatalog& restarted)
{
    const auto extension = restarted.reload().extension(managerOne);
    require(extension && !extension->isEnabled, persistenceFailed);
    require(restarted.setEnabled(managerOne, true) && hasCommandOf(restarted.reload(), managerOne), persistenceFailed);
}

void checkQuarantineRecovery(SDKExtensionCatalog& catalog)
{
    const auto isQuarantined = [](const SDKExtensionCatalogSnapshot& snapshot) {
        const auto extension = snapshot.extension(managerTwo);
        require(extension && extension->isQuarantined != hasCommandOf(snapshot, managerTwo), quarantineRecoveryFailed);
        return extension->isQuarantined;
    };
    require(!catalog.recordFailure(managerTwo, u"acceptance-1"_s), quarantineRecoveryFailed);
    require(!catalog.recordFailure(managerTwo, u"acceptance-2"_s), quarantineRecoveryFailed);
    catalog.recordFailure(managerTwo, u"acceptance-3"_s);
    require(isQuarantined(catalog.reload()), quarantineRecoveryFailed);
    require(catalog.clearQuarantine(managerTwo) && !isQuarantined(catalog.reload()), quarantineRecoveryFailed);
}

void checkImport(SDKExtensionCatalog& catalog, const FixtureFolder& root)
{
    const QString source = root.pathOf(u"incoming-valid"_s);
    const QString id = u"com.quenzel.sdk.imported"_s;
    installFixture(id, u"Imported Extension"_s, u"imported"_s, source);
    require(catalog.importExtension(source).id == id, importFailed);
    require(QFile::exists(catalog.paths().sdkExtensionsPath + u'/' + id), importFailed);
    require(hasCommandOf(catalog.reload(), id), importFailed);
    require(isRefused(SDKExtensionImportError::duplicateExtension, [&] { catalog.importExtension(source); }),
        duplicateWasAccepted);
}

// Each tries to bring along what is no file of its own, or too much.
void checkUnsafeImports(SDKExtensionCatalog& catalog, const FixtureFolder& root)
{
    const QString outside = root.pathOf(u"outside.mjs"_s);
    Files::write(outside, "globalThis.__dravlinHandle = () => ({})");
    const auto link = [&outside](const QString& path) { makeLink(outside, path); };
    const auto writeTooMuch = [](const QString& path) { Files::write(path, QByteArray(1'048'577, '\0')); };
    const auto writeNothing = [](const QString&) {};

    struct Import {
        QString folder, kind, entrypoint;
        std::function<void(const QString& path)> writeEntrypoint;
        SDKExtensionImportError refusal;
    };
    using enum SDKExtensionImportError;
    const Import imports[] = {
        {u"symlink"_s, u"unsafe"_s, u"unsafe.mjs"_s, link, invalidEntrypoint},
        {u"traversal"_s, u"traversal"_s, u"../escape.mjs"_s, writeNothing, invalidManifest},
        {u"nonregular"_s, u"nonregular"_s, u"main.mjs"_s, Files::createFolder, invalidEntrypoint},
        {u"oversized"_s, u"oversized"_s, u"main.mjs"_s, writeTooMuch, invalidEntrypoint},
    };
    for (const auto& [name, kind, entrypoint, writeEntrypoint, refusal] : imports) {
        const QString folder = root.pathOf("incoming-"_L1 + name);
        const QString title = kind.first(1).toUpper() + kind.sliced(1);
        ExtensionSDKManifestV1 manifest =
            fixtureManifest(u"com.quenzel.sdk.%1-import"_s.arg(kind), title + " Import"_L1, kind);
        ExtensionSDKCommandManifest& command = manifest.commands.first();
        command.title = title;
        command.entrypoint = entrypoint;
        command.timeoutMilliseconds = 3000;
        command.maxResponseBytes = 131'072;
        writeManifest(folder, manifest);
        writeEntrypoint(folder + u'/' + entrypoint);
        require(isRefused(refusal, [&] { catalog.importExtension(folder); }), unsafeImportWasAccepted);
    }
}

QString run()
{
    const FixtureFolder root = FixtureFolder::temporary(u"dravlin-m9-extension-manager-"_s);
    const SDKExtensionCatalogPaths paths(root.path());
    installFixture(managerOne, u"Manager One"_s, u"one"_s, paths.sdkExtensionsPath + "/one"_L1);
    installFixture(managerTwo, u"Manager Two"_s, u"two"_s, paths.sdkExtensionsPath + "/two"_L1);

    checkDisabling(paths);
    SDKExtensionCatalog restarted(paths); // it knows only what the first one saved
    checkPersistence(restarted);
    checkQuarantineRecovery(restarted);
    checkImport(restarted, root);
    checkUnsafeImports(restarted, root);
    return u"managed=%1 imported=1 rejected=5; disable persistence + quarantine recovery + transactional import PASS."_s
        .arg(restarted.reload().extensions.size());
}

}

const SelfCheckMode m9ExtensionManagerAcceptance{"M9 extension manager smoke"_L1, run};
