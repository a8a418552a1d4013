#include "Clipboard/AttachmentStore.h"

#include "Base/Files.h"
#include "Base/SHA256.h"

#include <QDir>
#include <QDirIterator>
#include <QTemporaryFile>

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

const QString stagingFolder = u".tmp"_s; // hidden, so that no listing shows what is being written

QString extension(const QString& mediaType)
{
    static const QHash<QString, QString> extensions = {
        {u"public.png"_s, u"png"_s},
        {u"public.jpeg"_s, u"jpg"_s},
        {u"public.heic"_s, u"heic"_s},
        {u"public.tiff"_s, u"tiff"_s},
        {u"public.rtf"_s, u"rtf"_s},
        {u"public.html"_s, u"html"_s},
    };
    return extensions.value(mediaType, u"bin"_s);
}

struct ExaminedFile {
    AttachmentIntegrity integrity;
    QByteArray data; // empty unless the file is available
};

ExaminedFile examine(const QString& path, const QString& expectedChecksum, qint64 expectedByteSize)
{
    QByteArray data;
    try {
        data = Files::read(path, expectedByteSize);
    } catch (const Error<FileError>& error) {
        if (error.kind == FileError::notFound)
            return {AttachmentMissing(), {}};
        if (error.kind == FileError::tooLarge)
            return {AttachmentSizeMismatch{QFileInfo(path).size()}, {}};
        throw;
    }
    if (data.size() != expectedByteSize)
        return {AttachmentSizeMismatch{data.size()}, {}};
    if (const QString checksum = SHA256::hex(data); checksum != expectedChecksum)
        return {AttachmentChecksumMismatch{checksum}, {}};
    return {AttachmentAvailable(), data};
}

bool holds(const QString& path, const QByteArray& data)
{
    try {
        return Files::read(path, data.size()) == data;
    } catch (const Error<FileError>&) {
        return false;
    }
}

// A new name is on the disk only once its folder is.
void synchronizeFolder(const QString& path)
{
    const Descriptor folder(::open(QFile::encodeName(path).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (::fsync(folder.get()) != 0 && errno != EINVAL) // not every disk can
        throw Error(FileError::unwritable, {path});
}

}

AttachmentStore::AttachmentStore(const QString& root) : m_root(QDir::cleanPath(root)) { }

void AttachmentStore::prepare() const { Files::createFolder(m_root + u'/' + stagingFolder); }

AttachmentDescriptor AttachmentStore::write(
    const QByteArray& data, const QString& mediaType, DamagedFile damagedFile) const
{
    prepare();
    const QString checksum = SHA256::hex(data);
    const QString outerFolder = checksum.first(2);
    const QString innerFolder = outerFolder + u'/' + checksum.sliced(2, 2);
    const QString relativePath = innerFolder + u'/' + checksum + u'.' + extension(mediaType);
    const QString path = resolve(relativePath);
    Files::createFolder(resolve(innerFolder));

    const bool exists = QFileInfo::exists(path);
    const bool isIntact = exists && holds(path, data);
    if (exists && !isIntact && damagedFile == DamagedFile::refuse)
        throw Error(AttachmentStoreError::existingAttachmentCorrupt);

    QTemporaryFile staged(m_root + u'/' + stagingFolder + u"/XXXXXX"_s);
    if (!isIntact) {
        const bool isStaged =
            staged.open() && staged.write(data) == data.size() && staged.flush() && ::fsync(staged.handle()) == 0;
        if (isStaged && exists)
            QFile::remove(path); // only now, so that a full disk leaves what there is
        if (!isStaged || !staged.rename(path))
            throw Error(FileError::unwritable, {path});
    }
    // Also for a file that was there: whoever wrote it may have been killed before this.
    for (const QString& folder : {resolve(innerFolder), resolve(outerFolder), m_root})
        synchronizeFolder(folder);
    staged.setAutoRemove(false);
    return {relativePath, checksum, data.size(), mediaType, !exists};
}

QString AttachmentStore::resolve(const QString& relativePath) const
{
    if (!Files::isPlainRelativePath(relativePath))
        throw Error(AttachmentStoreError::invalidRelativePath);
    return m_root + u'/' + relativePath;
}

AttachmentIntegrity AttachmentStore::verify(
    const QString& relativePath, const QString& expectedChecksum, qint64 expectedByteSize) const
{
    return examine(resolve(relativePath), expectedChecksum, expectedByteSize).integrity;
}

QByteArray AttachmentStore::readVerified(
    const QString& relativePath, const QString& expectedChecksum, qint64 expectedByteSize) const
{
    const ExaminedFile file = examine(resolve(relativePath), expectedChecksum, expectedByteSize);
    if (!std::holds_alternative<AttachmentAvailable>(file.integrity))
        throw Error(AttachmentStoreError::existingAttachmentCorrupt);
    return file.data;
}

void AttachmentStore::remove(const QString& relativePath) const { Files::remove(resolve(relativePath)); }

QSet<QString> AttachmentStore::allStoredRelativePaths() const
{
    QSet<QString> relativePaths;
    QDirIterator files(m_root, QDir::Files | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString relativePath = files.next().sliced(m_root.size() + 1);
        resolve(relativePath);
        relativePaths.insert(relativePath);
    }
    return relativePaths;
}
