#include "Catalogs/ExtensionFolders.h"

#include "Base/Files.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "Extensions/ExtensionPaths.h"
#include "Text/NaturalOrder.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

QFileInfoList candidates(const QString& folder)
{
    QFileInfoList entries =
        QDir(folder).entryInfoList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot, QDir::Name);
    entries.removeIf([](const QFileInfo& entry) { return !entry.isDir() && !entry.isSymLink(); });
    std::stable_sort(entries.begin(), entries.end(), [](const QFileInfo& left, const QFileInfo& right) {
        return NaturalOrder::compare(left.fileName(), right.fileName()) < 0;
    });
    return entries.mid(0, ExtensionManifestValidator::maximumExtensions);
}

}

qsizetype forEachExtensionFolder(
    const QString& folder, const std::function<void(const QString& rootPath, const QByteArray& manifest)>& take)
{
    const auto root = ExtensionPaths::resolved(folder);
    if (!root)
        return 0;
    qsizetype rejected = 0;
    for (const QFileInfo& entry : candidates(*root)) {
        const QString manifest = entry.fileName() + "/manifest.json"_L1;
        if (!entry.isSymLink() && !QFileInfo::exists(*root + u'/' + manifest))
            continue;
        try { // neither the folder nor the manifest gets through here as a link
            take(entry.filePath(), Files::readBelow(*root, manifest, ExtensionManifestValidator::maximumManifestBytes));
        } catch (const AnyError& error) { // which whoever writes an extension needs to know
            qWarning("The extension in %s was left out: %s", qUtf8Printable(entry.filePath()), error.what());
            ++rejected;
        }
    }
    return rejected;
}
