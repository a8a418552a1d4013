#include "Documents/ProductivityStore.h"

#include "Documents/ArchiveFile.h"
#include "Documents/Records.h"
#include "Productivity/QuicklinkResolver.h"

#include <limits>

using namespace Qt::StringLiterals;
using enum ProductivityStoreError;
using Records::isFilled;

namespace {

constexpr qsizetype longestValue = ProductivityStore::maximumMetadataValueBytes;

constexpr ArchiveFile<ProductivityDocument, ProductivityStoreError> archive = {
    .formatVersion = ProductivityStore::archiveFormatVersion,
    .maximumBytes = ProductivityStore::maximumArchiveBytes,
    .validate = ProductivityStore::validateDocument,
    .corrupt = corruptDocument,
    .invalidChecksum = invalidArchiveChecksum,
};

bool isValidList(const QStringList& values)
{
    return Records::areFilled(values, ProductivityStore::maximumMetadataValuesPerItem, longestValue);
}

bool isValidOption(const std::optional<QString>& value) { return !value || fits(*value, longestValue); }

bool resolves(const Quicklink& quicklink)
{
    try {
        QuicklinkResolver::resolve(quicklink, u"validation"_s);
        return true;
    } catch (const Error<QuicklinkResolutionError>&) {
        return false;
    }
}

bool isValidQuicklink(const Quicklink& quicklink)
{
    return isFilled(quicklink.id, longestValue) && isFilled(quicklink.title.trimmed(), longestValue)
        && isFilled(quicklink.target.trimmed(), ProductivityStore::maximumTargetBytes) && isValidList(quicklink.aliases)
        && isValidList(quicklink.tags) && isValidOption(quicklink.hotkey) && resolves(quicklink);
}

bool isValidSnippet(const Snippet& snippet)
{
    return isFilled(snippet.id, longestValue) && isBoundedText(snippet.name, longestValue)
        && isFilled(snippet.content, ProductivityStore::maximumSnippetBytes) && snippet.version >= 1
        && isValidList(snippet.aliases) && isValidList(snippet.tags) && isValidList(snippet.allowedBundleIdentifiers)
        && isValidOption(snippet.keyword) && isValidOption(snippet.hotkey);
}

// An imported snippet may hold any number.
qint64 versionAfter(qint64 version) { return version == std::numeric_limits<qint64>::max() ? version : version + 1; }

}

ProductivityStore::ProductivityStore(const ProductivityStorePaths& paths)
    : DocumentStore(paths.document, maximumDocumentBytes, validateDocument)
{
}

void ProductivityStore::validateDocument(const ProductivityDocument& document)
{
    if (document.formatVersion != ProductivityDocument::currentFormatVersion)
        throw Error(unsupportedFormatVersion, {document.formatVersion});
    if (document.quicklinks.size() > maximumItemsPerKind || document.snippets.size() > maximumItemsPerKind)
        throw Error(capacityExceeded);
    Records::validate(document.quicklinks, isValidQuicklink, invalidQuicklink);
    Records::validate(document.snippets, isValidSnippet, invalidSnippet);
}

Quicklink ProductivityStore::upsertQuicklink(Quicklink quicklink)
{
    change([&](ProductivityDocument& document) {
        quicklink.updatedAt = currentDate();
        Records::upsert(document.quicklinks, quicklink);
        return true;
    });
    return quicklink;
}

Snippet ProductivityStore::upsertSnippet(Snippet snippet)
{
    change([&](ProductivityDocument& document) {
        snippet.updatedAt = currentDate();
        if (const Snippet* replaced = Records::find(document.snippets, snippet.id))
            snippet.version = std::max<qint64>(snippet.version, versionAfter(replaced->version));
        Records::upsert(document.snippets, snippet);
        return true;
    });
    return snippet;
}

bool ProductivityStore::deleteQuicklink(const QString& id)
{
    return change([&](ProductivityDocument& document) { return Records::remove(document.quicklinks, id); });
}

bool ProductivityStore::deleteSnippet(const QString& id)
{
    return change([&](ProductivityDocument& document) { return Records::remove(document.snippets, id); });
}

void ProductivityStore::exportArchive(const QString& path) { archive.write(latest(), path); }

ProductivityImportReport ProductivityStore::previewImport(const QString& path, ProductivityImportStrategy strategy)
{
    const ProductivityDocument imported = archive.read(path);
    return ProductivityImport::report(latest(), imported, strategy);
}

ProductivityImportReport ProductivityStore::importArchive(const QString& path, ProductivityImportStrategy strategy)
{
    const ProductivityDocument imported = archive.read(path);
    ProductivityImportReport report;
    change([&](ProductivityDocument& document) {
        report = ProductivityImport::report(document, imported, strategy);
        document = ProductivityImport::result(document, imported, strategy);
        return true;
    });
    return report;
}
