#include "Archives/PersonalStableArchiveFolder.h"

#include "Archives/DravlinUserDataArchiveCodec.h"
#include "Base/Files.h"
#include "Base/SHA256.h"
#include "Clipboard/SQLiteClipboardRepository.h"

#include <QDir>
#include <QSet>

#include <filesystem>

using namespace Qt::StringLiterals;
using namespace PersonalStableArchiveFolder;
using enum PersonalStableArchiveError;

namespace {

using Manifest = PersonalStableArchiveManifest;
using Inventory = QMap<QString, qint64>; // the size of each file by its relative path

void validateRelativePath(const QString& path)
{
    if (path.startsWith(u'~') || !Files::isPlainRelativePath(path))
        throw Error(unsafePath, {path});
}

// All files but the manifest, hidden ones too. Qt's walks would pass over a folder that they can't read.
Inventory scanInventory(const QString& root, const std::function<bool(const QString&)>& isExpected)
try {
    const std::filesystem::path folder = QDir(root).filesystemPath();
    Inventory inventory;
    qint64 bytesLeft = maximumArchiveBytes;
    for (const auto& item : std::filesystem::recursive_directory_iterator(folder)) {
        const QString path = QFile::decodeName(item.path().lexically_relative(folder).c_str());
        if (path == Manifest::fileName)
            continue;
        if (item.is_symlink())
            throw Error(symlinkRejected, {path});
        if (item.is_directory())
            continue;
        if (!item.is_regular_file())
            throw Error(unsafePath, {path});
        validateRelativePath(path);
        if (!isExpected(path) || inventory.contains(path)) // two names that aren't UTF-8 may read the same
            throw Error(corruptManifest);

        const auto size = qint64(item.file_size());
        if (size > bytesLeft)
            throw Error(archiveTooLarge);
        if (inventory.size() == maximumFiles)
            throw Error(tooManyFiles);
        bytesLeft -= size;
        inventory.insert(path, size);
    }
    return inventory;
} catch (const std::filesystem::filesystem_error&) {
    throw Error(FileError::unreadable, {root});
}

Inventory scanInventory(const QString& root)
{
    return scanInventory(root, [](const QString&) { return true; });
}

QString digest(const QString& root, const QString& path, qint64 size)
{
    SHA256::Hash hash;
    Files::readBelow(root, path, size, [&hash](QByteArrayView piece) { hash.add(piece); });
    return hash.hex();
}

// A link right below "/" is the system's own: some have one for "/home".
bool isReachedThroughLink(const QString& absolutePath)
{
    for (QString path = absolutePath; path.lastIndexOf(u'/') > 0; path.truncate(path.lastIndexOf(u'/'))) {
        if (QFileInfo(path).isSymLink())
            return true;
    }
    return false;
}

Manifest readManifest(const QString& root)
{
    const QFileInfo file(root + u'/' + Manifest::fileName);
    if (file.isSymLink())
        throw Error(symlinkRejected, {QString(Manifest::fileName)});
    if (!file.exists())
        throw Error(manifestMissing);
    try {
        return Json::decode<Manifest>(Files::readBelow(root, Manifest::fileName, maximumManifestBytes));
    } catch (const Error<FileError>& error) {
        throw Error(error.kind == FileError::tooLarge ? archiveTooLarge : corruptManifest);
    } catch (const Error<JsonError>&) {
        throw Error(corruptManifest);
    }
}

void validateVersions(const Manifest& manifest)
{
    if (manifest.formatVersion != Manifest::currentFormatVersion)
        throw Error(unsupportedFormatVersion, {manifest.formatVersion});
    if (manifest.clipboardSchemaVersion > SQLiteClipboardRepository::schemaVersion) // older ones are migrated
        throw Error(unsupportedClipboardSchemaVersion, {manifest.clipboardSchemaVersion});
    if (manifest.userDataArchiveFormatVersion != DravlinUserDataArchiveCodec::archiveFormatVersion)
        throw Error(unsupportedUserDataArchiveFormatVersion, {manifest.userDataArchiveFormatVersion});
}

QSet<QString> validatedPaths(const QList<PersonalStableArchiveFile>& files)
{
    if (files.size() > maximumFiles)
        throw Error(tooManyFiles);
    QSet<QString> paths;
    for (const auto& [path, size, sha256] : files) {
        validateRelativePath(path);
        if (size < 0 || !SHA256::isHex(sha256) || paths.contains(path))
            throw Error(corruptManifest);
        paths.insert(path);
    }
    return paths;
}

}

QList<PersonalStableArchiveFile> PersonalStableArchiveFolder::collectFileEntries(const QString& root)
{
    const Inventory inventory = scanInventory(root);
    QList<PersonalStableArchiveFile> files;
    for (const auto& [path, size] : inventory.asKeyValueRange())
        files.append({path, size, digest(root, path, size)});
    return files;
}

PersonalStableArchiveValidation PersonalStableArchiveFolder::validate(const QString& archive)
{
    const QString root = QDir::cleanPath(QDir(archive).absolutePath());
    if (isReachedThroughLink(root))
        throw Error(symlinkRejected, {u"archive-root"_s});
    const Manifest manifest = readManifest(root);
    validateVersions(manifest);
    const QSet<QString> listed = validatedPaths(manifest.files);

    const Inventory inventory = scanInventory(root, [&listed](const QString& path) { return listed.contains(path); });
    if (inventory.size() != listed.size())
        throw Error(corruptManifest);
    qint64 totalBytes = 0;
    for (const PersonalStableArchiveFile& file : manifest.files) {
        const auto size = inventory.find(file.relativePath);
        if (size == inventory.end())
            throw Error(missingFile, {file.relativePath});
        if (*size != file.byteSize)
            throw Error(sizeMismatch, {file.relativePath});
        totalBytes += *size;
    }
    for (const auto& [path, size, sha256] : manifest.files) {
        if (digest(root, path, size) != sha256)
            throw Error(checksumMismatch, {path});
    }
    return {manifest.files.size(), totalBytes, manifest.clipboardSchemaVersion};
}

void PersonalStableArchiveFolder::copy(const QString& source, const QString& destination)
{
    const Inventory inventory = scanInventory(source);
    Files::createFolder(destination);
    for (const auto& [path, size] : inventory.asKeyValueRange()) {
        const QString copied = destination + u'/' + path;
        Files::createFolder(QFileInfo(copied).path());
        Files::copyBelow(source, path, size, copied);
    }
}
