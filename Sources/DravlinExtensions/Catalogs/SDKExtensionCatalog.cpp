#include "Catalogs/SDKExtensionCatalog.h"

#include "Base/UserFolders.h"
#include "Catalogs/ExtensionFolders.h"
#include "Catalogs/SDKExtensionImport.h"
#include "SDK/ExtensionSDKProtocol.h"
#include "Text/NaturalOrder.h"

#include <QDir>

using namespace Qt::StringLiterals;
using enum SDKExtensionSignedPackageError;
using enum SDKExtensionImportError;

namespace {

constexpr qint64 maximumRecordBytes = 512 * 1024;
constexpr qint64 maximumOriginBytes = 2 * 1024 * 1024;

// All of the extension's commands, or none of them.
void publish(SDKExtensionCatalogSnapshot& snapshot, const ExtensionSDKManifestV1& manifest, const QString& rootPath)
{
    const auto isTaken = [&](const ExtensionSDKCommandManifest& command) {
        return commandWithID(snapshot.commands, ExtensionSDKProtocolV1::commandIdentifier(manifest.id, command.id));
    };
    require(snapshot.commands.size() + manifest.commands.size() <= ExtensionSDKProtocolV1::maximumCommandsTotal,
        ExtensionSDKValidationError::invalidCommandCount);
    require(std::ranges::none_of(manifest.commands, isTaken), ExtensionSDKValidationError::duplicateCommandID);
    for (const ExtensionSDKCommandManifest& command : manifest.commands)
        snapshot.commands.emplace_back(manifest, command, rootPath);
}

template <typename Document, typename Failure>
void save(SavedDocument<Document>& records, const Document& changed, Failure otherwise)
{
    try {
        records.replace(changed);
    } catch (const Error<FileError>& error) {
        qWarning("What is known of signed extensions was not saved: %s", error.what());
        throw Error(otherwise);
    }
}

bool comesBefore(const SDKExtensionSummary& left, const SDKExtensionSummary& right)
{
    const auto order = NaturalOrder::compare(left.name, right.name);
    return order == 0 ? left.id < right.id : order < 0;
}

}

SDKExtensionCatalogPaths SDKExtensionCatalogPaths::applicationSupport()
{
    return SDKExtensionCatalogPaths(UserFolders::applicationSupport());
}

SDKExtensionCatalogPaths::SDKExtensionCatalogPaths(const QString& root)
    : sdkExtensionsPath(root + "/Extensions/SDK"_L1), healthPath(root + "/sdk-extension-health-v1.json"_L1),
      settingsPath(root + "/sdk-extension-settings-v1.json"_L1),
      publisherTrustPath(root + "/sdk-publisher-trust-v1.json"_L1),
      signedOriginsPath(root + "/sdk-signed-origins-v1.json"_L1)
{
}

void SDKExtensionCatalogPaths::prepare() const { Files::createFolder(sdkExtensionsPath); }

SDKExtensionCatalog::SDKExtensionCatalog(const SDKExtensionCatalogPaths& paths)
    : QuarantiningCatalog(paths.healthPath), m_paths(paths), m_settings(paths.settingsPath, maximumRecordBytes),
      m_publisherTrust(paths.publisherTrustPath, maximumRecordBytes),
      m_signedOrigins(paths.signedOriginsPath, maximumOriginBytes)
{
    m_paths.prepare();
}

bool SDKExtensionCatalog::setEnabled(const QString& extensionID, bool enabled)
{
    const std::lock_guard lock(m_mutex);
    if (!look(currentDate()).extension(extensionID) || !saveEnabled(extensionID, enabled))
        return false;
    look(currentDate());
    return true;
}

bool SDKExtensionCatalog::saveEnabled(const QString& extensionID, bool enabled)
{
    SDKExtensionSettingsDocument changed = m_settings.value();
    if (enabled)
        changed.disabledExtensionIDs.erase(extensionID);
    else
        changed.disabledExtensionIDs.insert(extensionID);
    if (!changed.isUsable())
        return false;
    try {
        m_settings.replace(changed);
    } catch (const Error<FileError>& error) {
        qWarning("Which extensions are enabled was not saved: %s", error.what());
        return false;
    }
    return true;
}

bool SDKExtensionCatalog::clearQuarantine(const QString& extensionID)
{
    const std::lock_guard lock(m_mutex);
    const bool isKnown = m_health.clearQuarantine(extensionID);
    if (isKnown)
        look(currentDate());
    return isKnown;
}

bool SDKExtensionCatalog::isAsSigned(const CommandID& commandID)
{
    const auto known = command(commandID);
    if (!known)
        return true;
    const std::lock_guard lock(m_mutex);
    const auto& origins = m_signedOrigins.value().records;
    const auto origin = origins.constFind(known->extensionID);
    if (origin == origins.cend() || SDKExtensionPackageVerifier::contentMatches(origin->files, known->rootPath))
        return true;
    look(currentDate());
    return false;
}

bool SDKExtensionCatalog::isPublisherTrusted(const SDKExtensionPublisherDescriptor& publisher)
{
    const std::lock_guard lock(m_mutex);
    return isTrusted(publisher);
}

void SDKExtensionCatalog::refuseImpostor(const SDKExtensionPublisherDescriptor& publisher)
{
    const std::lock_guard lock(m_mutex);
    requireKnownKey(publisher);
}

void SDKExtensionCatalog::trustPublisher(const SDKExtensionPublisherDescriptor& publisher, Date now)
{
    const std::lock_guard lock(m_mutex);
    requireKnownKey(publisher);
    SDKExtensionPublisherTrustDocument changed = m_publisherTrust.value();
    require(changed.hasRoomFor(publisher.id), trustStoreFull);
    changed.records.insert(
        publisher.id, {publisher.id, publisher.name, publisher.publicKeyBase64, publisher.fingerprint, now});
    replaceTrust(changed);
}

bool SDKExtensionCatalog::revokePublisherTrust(const QString& publisherID)
{
    const std::lock_guard lock(m_mutex);
    SDKExtensionPublisherTrustDocument changed = m_publisherTrust.value();
    const bool isKnown = changed.records.remove(publisherID) > 0;
    if (isKnown)
        replaceTrust(changed);
    return isKnown;
}

SDKExtensionSummary SDKExtensionCatalog::importExtension(const QString& folder)
{
    SDKExtensionImport extension(folder);
    const std::lock_guard lock(m_mutex);
    stage(extension);
    // A signed package of this name has been deleted by now, and this isn't it.
    SDKExtensionSignedOriginDocument origins = m_signedOrigins.value();
    if (origins.records.remove(extension.manifest().id) > 0)
        save(m_signedOrigins, origins, installFailed);
    return install(extension, [](const SDKExtensionSummary&) { return true; });
}

SDKExtensionPackageInspection SDKExtensionCatalog::inspectSignedPackage(const QString& package) const
{
    return SDKExtensionPackageVerifier::inspect(package);
}

SDKExtensionSummary SDKExtensionCatalog::importSignedPackage(const QString& package)
{
    return installPackage(inspectSignedPackage(package));
}

SDKExtensionSummary SDKExtensionCatalog::installPackage(const SDKExtensionPackageInspection& package)
{
    const std::lock_guard lock(m_mutex);
    requireKnownKey(package.publisher);
    require(isTrusted(package.publisher), publisherNotTrusted);
    const SDKExtensionSignedOriginDocument former = m_signedOrigins.value();
    const QString& id = package.manifest.id;
    require(former.hasRoomFor(id), installFailed);

    SDKExtensionImport extension(package.payloadPath);
    require(extension.manifest() == package.manifest, payloadMismatch); // it has been exchanged since
    stage(extension);

    // Its origin is known before it is there. Without one it would pass for a local extension.
    SDKExtensionSignedOriginDocument changed = former;
    changed.records.insert(id, {id, package.manifest.version, package.publisher, package.packageFiles});
    save(m_signedOrigins, changed, installFailed);
    try {
        return install(extension,
            [](const SDKExtensionSummary& summary) { return summary.isSignedPackage() && !summary.isBlocked(); });
    } catch (const Error<SDKExtensionImportError>&) {
        if (!QFileInfo::exists(destinationOf(extension)))
            save(m_signedOrigins, former, installFailed);
        throw;
    }
}

SDKExtensionCatalogSnapshot SDKExtensionCatalog::discover(Date now)
{
    SDKExtensionCatalogSnapshot snapshot;
    QSet<QString> seen;
    const auto take = [&](const QString& rootPath, const QByteArray& document) {
        const auto manifest = Json::decode<ExtensionSDKManifestV1>(document);
        ExtensionSDKProtocolV1::validate(manifest);
        require(!seen.contains(manifest.id), duplicateExtension);
        seen.insert(manifest.id);
        requireEntrypoints(manifest, rootPath);

        const SDKExtensionSummary summary = summarize(manifest, rootPath, now);
        snapshot.extensions.append(summary);
        if (summary.isQuarantined)
            snapshot.quarantinedExtensionIDs.insert(manifest.id);
        require(!summary.hasIntegrityIssue, integrityMismatch);
        if (summary.mayRun())
            publish(snapshot, manifest, rootPath);
    };
    snapshot.leftOut = forEachExtensionFolder(m_paths.sdkExtensionsPath, take);
    std::ranges::sort(snapshot.extensions, comesBefore);
    return snapshot;
}

SDKExtensionSummary SDKExtensionCatalog::summarize(
    const ExtensionSDKManifestV1& manifest, const QString& rootPath, Date now)
{
    SDKExtensionSummary summary{.id = manifest.id,
        .name = manifest.name,
        .version = manifest.version,
        .commandCount = manifest.commands.size(),
        .isEnabled = !m_settings.value().disabledExtensionIDs.contains(manifest.id),
        .isQuarantined = isLeftOut(manifest.id, now),
        .rootPath = rootPath};
    const auto& origins = m_signedOrigins.value().records;
    if (const auto origin = origins.constFind(manifest.id); origin != origins.cend()) {
        summary.publisher = origin->publisher;
        summary.isPublisherTrusted = isTrusted(origin->publisher);
        summary.hasIntegrityIssue = origin->extensionVersion != manifest.version
            || !SDKExtensionPackageVerifier::contentMatches(origin->files, rootPath);
    }
    return summary;
}

bool SDKExtensionCatalog::isTrusted(const SDKExtensionPublisherDescriptor& publisher)
{
    const auto& trusted = m_publisherTrust.value().records;
    const auto known = trusted.constFind(publisher.id);
    return known != trusted.cend() && known->publicKeyBase64 == publisher.publicKeyBase64
        && known->fingerprint == publisher.fingerprint;
}

// That of a publisher who isn't trusted yet may be any.
void SDKExtensionCatalog::requireKnownKey(const SDKExtensionPublisherDescriptor& publisher)
{
    const auto& trusted = m_publisherTrust.value().records;
    const auto known = trusted.constFind(publisher.id);
    require(known == trusted.cend() || known->publicKeyBase64 == publisher.publicKeyBase64, publisherKeyMismatch);
}

void SDKExtensionCatalog::replaceTrust(const SDKExtensionPublisherTrustDocument& changed)
{
    save(m_publisherTrust, changed, trustStoreWriteFailed);
    look(currentDate());
}

void SDKExtensionCatalog::stage(SDKExtensionImport& extension)
{
    const bool isKnown = look(currentDate()).extension(extension.manifest().id).has_value();
    require(!isKnown && !QFileInfo::exists(destinationOf(extension)), duplicateExtension);
    extension.stage(m_paths.sdkExtensionsPath);
}

SDKExtensionSummary SDKExtensionCatalog::install(SDKExtensionImport& extension, Accepts accepts)
{
    const QString destination = destinationOf(extension);
    extension.install(destination);
    // It may have been there before, and whoever imports it again wants it to run.
    const QString& id = extension.manifest().id;
    m_health.clearQuarantine(id);
    if (m_settings.value().disabledExtensionIDs.contains(id))
        saveEnabled(id, true);
    const auto summary = look(currentDate()).extension(id);
    if (summary && accepts(*summary))
        return *summary;
    QDir(destination).removeRecursively();
    look(currentDate());
    throw Error(installFailed);
}

QString SDKExtensionCatalog::destinationOf(const SDKExtensionImport& extension) const
{
    return m_paths.sdkExtensionsPath + u'/' + extension.manifest().id;
}
