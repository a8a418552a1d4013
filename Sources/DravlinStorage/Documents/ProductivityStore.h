#pragma once

#include "Documents/DocumentStore.h"
#include "Documents/DocumentStorePaths.h"
#include "Documents/ProductivityImport.h"
#include "Productivity/ProductivitySearchIndex.h"

enum class ProductivityStoreError {
    unsupportedFormatVersion, // carries the version found, of a document or an archive
    duplicateIdentifier, // this and the next two carry the record's identifier
    invalidQuicklink,
    invalidSnippet,
    corruptDocument, // or archive
    invalidArchiveChecksum,
    capacityExceeded,
    documentTooLarge,
    archiveTooLarge
};
QString describe(const Error<ProductivityStoreError>& error);

using ProductivityStorePaths = DocumentStorePaths<class ProductivityStore>;

// The user's quicklinks and snippets. Throws ProductivityStoreError and FileError.
class ProductivityStore : public DocumentStore<ProductivityDocument, ProductivitySearchIndex, ProductivityStoreError> {
public:
    static constexpr QLatin1StringView folderName{"Productivity"};
    static constexpr QLatin1StringView fileName{"productivity.json"};

    static constexpr qint64 archiveFormatVersion = 1;
    static constexpr qsizetype maximumItemsPerKind = 5000;
    static constexpr qsizetype maximumSnippetBytes = 256 * 1024;
    static constexpr qsizetype maximumTargetBytes = 16 * 1024;
    static constexpr qsizetype maximumDocumentBytes = 32 * 1024 * 1024;
    static constexpr qsizetype maximumArchiveBytes = 40 * 1024 * 1024;
    static constexpr qsizetype maximumMetadataValuesPerItem = 64;
    static constexpr qsizetype maximumMetadataValueBytes = 2048;

    explicit ProductivityStore(const ProductivityStorePaths& paths);

    static void validateDocument(const ProductivityDocument& document);

    // These answer with the record as it is stored: dated now, and a snippet with a version above the one it replaces.
    // Where they are told what it was before the user's changes, they keep what others have changed since.
    Quicklink upsertQuicklink(Quicklink quicklink, const std::optional<Quicklink>& before = std::nullopt);
    Snippet upsertSnippet(Snippet snippet, const std::optional<Snippet>& before = std::nullopt);

    // False where there is none.
    bool deleteQuicklink(const QString& id);
    bool deleteSnippet(const QString& id);

    void exportArchive(const QString& path);
    ProductivityImportReport previewImport(const QString& path, ProductivityImportStrategy strategy);
    ProductivityImportReport importArchive(const QString& path, ProductivityImportStrategy strategy);
};
