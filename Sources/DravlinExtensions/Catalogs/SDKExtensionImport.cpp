#include "Catalogs/SDKExtensionImport.h"

#include "Base/Files.h"
#include "Base/Reason.h"
#include "Base/UUID.h"
#include "Catalogs/ExtensionFolders.h"
#include "SDK/ExtensionSDKProtocol.h"

#include <QDir>

using namespace Qt::StringLiterals;
using enum SDKExtensionImportError;

namespace {

// Both have a line of their own.
Error<SDKExtensionImportError> failure(SDKExtensionImportError kind, const QString& reason)
{
    return ErrorWithReason(kind, {}, describe(Error(kind)) + u'\n' + reason);
}

// Names the file as people know it: below its folder.
Error<SDKExtensionImportError> failure(SDKExtensionImportError kind, FileError reason, const QString& file)
{
    return failure(kind, describe(Error(reason, {file})));
}

QByteArray readManifest(const QString& source)
{
    const QFileInfo folder(QDir::cleanPath(source));
    if (!folder.exists() && !folder.isSymLink())
        throw Error(FileError::notFound, {source});
    require(folder.isDir() && !folder.isSymLink(), invalidSource);
    try {
        return Files::readBelow(source, u"manifest.json"_s, ExtensionSDKProtocolV1::maximumManifestBytes);
    } catch (const Error<FileError>& error) {
        if (error.kind == FileError::unreadable)
            throw;
        throw failure(invalidManifest, error.kind, u"manifest.json"_s);
    }
}

// Also one with faults, which is why it asks for no more.
bool isForScripts(const QByteArray& document)
{
    struct Manifest {
        QStringList capabilities;
        std::optional<QString> runtime; // JavaScript's
        static constexpr auto jsonFields()
        {
            return std::tuple(
                Json::Field("capabilities", &Manifest::capabilities), Json::Field("runtime", &Manifest::runtime));
        }
    };
    try {
        const auto manifest = Json::decode<Manifest>(document);
        return manifest.capabilities.contains("script.execute"_L1) && !manifest.runtime;
    } catch (const AnyError&) {
        return false;
    }
}

}

QString describe(const Error<SDKExtensionImportError>& error)
{
    switch (error.kind) {
    case invalidSource:
        return u"The selected extension folder is not valid."_s;
    case invalidManifest:
        return u"This extension package could not be validated."_s;
    case invalidEntrypoint:
        return u"This extension contains an invalid executable file."_s;
    case duplicateExtension:
        return u"An extension with this identifier is already installed."_s;
    case installFailed:
        return u"The extension could not be installed safely."_s;
    }
    Q_UNREACHABLE();
}

void requireEntrypoints(const ExtensionSDKManifestV1& manifest, const QString& folder)
{
    for (const QString& path : manifest.entrypoints()) {
        try {
            Files::sizeBelow(folder, path, ExtensionSDKProtocolV1::maximumSourceBytes);
        } catch (const Error<FileError>& error) {
            throw failure(invalidEntrypoint, error.kind, path);
        }
    }
}

SDKExtensionImport::SDKExtensionImport(const QString& source) : m_source(source), m_document(readManifest(source))
{
    try {
        m_manifest = Json::decode<ExtensionSDKManifestV1>(m_document);
        ExtensionSDKProtocolV1::validate(m_manifest);
    } catch (const AnyError& error) {
        throw failure(invalidManifest,
            isForScripts(m_document) ? u"This is a script extension. Put its folder where “Open Extensions Folder” in "
                                       "the launcher leads, then run “Reload Extensions”."_s
                                     : manifestFault(error, m_document));
    }
}

SDKExtensionImport::~SDKExtensionImport()
{
    if (!m_staging.isEmpty())
        QDir(m_staging).removeRecursively();
}

void SDKExtensionImport::stage(const QString& installedExtensions)
{
    requireEntrypoints(m_manifest, m_source);
    m_staging = installedExtensions + "/.import-"_L1 + newUpperCaseUUID();
    try {
        Files::createFolder(m_staging);
        Files::write(m_staging + "/manifest.json"_L1, m_document);
        for (const QString& path : m_manifest.entrypoints()) {
            const QString copy = m_staging + u'/' + path;
            Files::createFolder(QFileInfo(copy).path());
            Files::copyBelow(m_source, path, ExtensionSDKProtocolV1::maximumSourceBytes, copy);
        }
    } catch (const Error<FileError>& error) {
        throw failure(installFailed, error.kind, installedExtensions);
    }
}

void SDKExtensionImport::install(const QString& destination)
{
    require(QDir().rename(m_staging, destination), installFailed);
    m_staging.clear();
}
