#pragma once

#include "Documents/DocumentStore.h"
#include "Documents/DocumentStorePaths.h"
#include "Windows/WindowLayoutSearchIndex.h"

enum class WindowLayoutStoreError {
    unsupportedFormatVersion, // carries the version found
    invalidLayout, // this and the next carry the layout's identifier
    duplicateIdentifier,
    corruptDocument,
    capacityExceeded,
    documentTooLarge
};
QString describe(const Error<WindowLayoutStoreError>& error);

using WindowLayoutStorePaths = DocumentStorePaths<class WindowLayoutStore>;

// The window layouts that the user saved. Throws WindowLayoutStoreError and FileError.
class WindowLayoutStore : public DocumentStore<WindowLayoutDocument, WindowLayoutSearchIndex, WindowLayoutStoreError> {
public:
    static constexpr QLatin1StringView folderName{"WindowLayouts"};
    static constexpr QLatin1StringView fileName{"window-layouts.json"};

    static constexpr qsizetype maximumLayouts = 128;
    static constexpr qsizetype maximumDocumentBytes = 2 * 1024 * 1024;
    static constexpr qsizetype maximumNameBytes = 512;
    static constexpr qsizetype maximumMetadataValues = 32;
    static constexpr qsizetype maximumMetadataValueBytes = 1024;

    explicit WindowLayoutStore(const WindowLayoutStorePaths& paths);

    static void validateDocument(const WindowLayoutDocument& document);

    // Answers with the layout as it is stored: dated now.
    SavedWindowLayout upsert(SavedWindowLayout layout);

    // False where there is none.
    bool deleteLayout(const QString& id);
    bool setFavorite(const QString& id, bool favorite);
};
