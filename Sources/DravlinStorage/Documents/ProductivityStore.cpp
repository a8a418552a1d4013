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

bool isPathAsURL(const Quicklink& quicklink)
{
    return quicklink.targetKind == QuicklinkTargetKind::url
        && (quicklink.target.startsWith(u'~') || quicklink.target.startsWith(u'/'));
}

constexpr QStringView noIdentifier = u"Its identifier is empty or too long.";
constexpr QStringView noName = u"Its name is empty or longer than 2 KiB.";
constexpr QStringView badList = u"It has more than 64 aliases, tags or apps, or a very long one.";
constexpr QStringView badOption = u"Its keyword or hotkey is too long.";

constexpr Records::Rule<Quicklink> quicklinkRules[] = {
    {[](const Quicklink& link) { return isFilled(link.id, longestValue); }, noIdentifier},
    {[](const Quicklink& link) { return isFilled(link.title.trimmed(), longestValue); }, noName},
    {[](const Quicklink& link) { return isFilled(link.target.trimmed(), ProductivityStore::maximumTargetBytes); },
        u"Its target is empty or longer than 16 KiB."},
    {[](const Quicklink& link) { return isValidList(link.aliases) && isValidList(link.tags); }, badList},
    {[](const Quicklink& link) { return isValidOption(link.hotkey); }, badOption},
    {[](const Quicklink& link) { return !link.target.contains("%s"_L1) || resolves(link); },
        u"Write {{query}} in place of %s, where the typed text belongs."},
    {[](const Quicklink& link) { return !isPathAsURL(link) || resolves(link); },
        u"Its target is a path: choose File / Folder as its kind."},
    {resolves, u"A URL must be complete, as in https://docs.example.org, hold no spaces and run no script."},
};

constexpr Records::Rule<Snippet> snippetRules[] = {
    {[](const Snippet& snippet) { return isFilled(snippet.id, longestValue); }, noIdentifier},
    {[](const Snippet& snippet) { return isBoundedText(snippet.name, longestValue); }, noName},
    {[](const Snippet& snippet) { return isFilled(snippet.content, ProductivityStore::maximumSnippetBytes); },
        u"Its text is empty or longer than 256 KiB."},
    {[](const Snippet& snippet) { return snippet.version >= 1; }, u"Its version is not valid."},
    {[](const Snippet& snippet) {
         return isValidList(snippet.aliases) && isValidList(snippet.tags)
             && isValidList(snippet.allowedBundleIdentifiers);
     },
        badList},
    {[](const Snippet& snippet) { return isValidOption(snippet.keyword) && isValidOption(snippet.hotkey); }, badOption},
};

// An imported snippet may hold any number.
qint64 versionAfter(qint64 version) { return version == std::numeric_limits<qint64>::max() ? version : version + 1; }

}

QString describe(const Error<ProductivityStoreError>& error)
{
    return Records::describe(error, u"quicklinks and snippets"_s);
}

ProductivityStore::ProductivityStore(const ProductivityStorePaths& paths)
    : DocumentStore(paths.document, maximumDocumentBytes, validateDocument)
{
}

void ProductivityStore::validateDocument(const ProductivityDocument& document)
{
    if (document.formatVersion != ProductivityDocument::currentFormatVersion)
        throw Error(unsupportedFormatVersion, {document.formatVersion});
    Records::checkRoom(document.quicklinks.size(), maximumItemsPerKind, u"quicklinks"_s, capacityExceeded);
    Records::checkRoom(document.snippets.size(), maximumItemsPerKind, u"snippets"_s, capacityExceeded);
    Records::validate(document.quicklinks, quicklinkRules, invalidQuicklink);
    Records::validate(document.snippets, snippetRules, invalidSnippet);
}

Quicklink ProductivityStore::upsertQuicklink(Quicklink quicklink, const std::optional<Quicklink>& before)
{
    change([&](ProductivityDocument& document) {
        quicklink = Records::edited(Records::find(document.quicklinks, quicklink.id), quicklink, before);
        quicklink.updatedAt = currentDate();
        Records::upsert(document.quicklinks, quicklink);
        return true;
    });
    return quicklink;
}

Snippet ProductivityStore::upsertSnippet(Snippet snippet, const std::optional<Snippet>& before)
{
    change([&](ProductivityDocument& document) {
        const Snippet* const replaced = Records::find(document.snippets, snippet.id);
        snippet = Records::edited(replaced, snippet, before);
        snippet.updatedAt = currentDate();
        if (replaced)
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
