#include "Catalogs/ExtensionFolders.h"

#include "Base/Files.h"
#include "Extensions/ExtensionManifestValidator.h"
#include "Extensions/ExtensionPaths.h"
#include "Text/NaturalOrder.h"
#include "Json/Json.h"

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

QStringList forEachExtensionFolder(
    const QString& folder, const std::function<void(const QString& rootPath, const QByteArray& manifest)>& take)
{
    const auto root = ExtensionPaths::resolved(folder);
    if (!root)
        return {};
    QStringList leftOut;
    for (const QFileInfo& entry : candidates(*root)) {
        const QString manifest = entry.fileName() + "/manifest.json"_L1;
        if (!entry.isSymLink() && !QFileInfo::exists(*root + u'/' + manifest))
            continue;
        QByteArray document;
        try { // neither the folder nor the manifest gets through here as a link
            document = Files::readBelow(*root, manifest, ExtensionManifestValidator::maximumManifestBytes);
            take(entry.filePath(), document);
        } catch (const AnyError& error) {
            leftOut.append(entry.fileName() + ": "_L1 + manifestFault(error, document));
        }
    }
    return leftOut;
}

QString manifestFault(const AnyError& error, const QByteArray& manifest)
{
    const auto* const jsonError = dynamic_cast<const Error<JsonError>*>(&error);
    if (!jsonError || jsonError->kind != JsonError::malformed)
        return error.name();
    const auto offset = std::get<qint64>(jsonError->details.front().value);
    return u"no JSON from line %1 on"_s.arg(manifest.left(offset).count('\n') + 1);
}

QString shortened(const QStringList& leftOut)
{
    return leftOut.size() > 1 ? u"%1, and %2 more"_s.arg(leftOut.first(), QString::number(leftOut.size() - 1))
                              : leftOut.value(0);
}
