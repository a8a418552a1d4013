#pragma once

#include "Documents/DocumentStore.h"
#include "Documents/DocumentStorePaths.h"
#include "Workspace/WorkspaceDocument.h"
#include "Workspace/WorkspaceSearchIndex.h"

enum class WorkspaceStoreError {
    unsupportedFormatVersion, // carries the version found
    invalidNote, // this and the next carry the note's identifier
    duplicateIdentifier,
    corruptDocument,
    capacityExceeded,
    documentTooLarge
};
QString describe(const Error<WorkspaceStoreError>& error);

using WorkspaceStorePaths = DocumentStorePaths<class WorkspaceStore>;

// The user's notes and preferences. Throws WorkspaceStoreError and FileError.
class WorkspaceStore : public DocumentStore<WorkspaceDocument, WorkspaceSearchIndex, WorkspaceStoreError> {
public:
    static constexpr QLatin1StringView folderName{"Workspace"};
    static constexpr QLatin1StringView fileName{"workspace.json"};

    static constexpr qsizetype maximumNotes = 1000;
    static constexpr qsizetype maximumDocumentBytes = 16 * 1024 * 1024;
    static constexpr qsizetype maximumTitleBytes = 1024;
    static constexpr qsizetype maximumBodyBytes = 256 * 1024;
    static constexpr qsizetype maximumTags = 64;
    static constexpr qsizetype maximumTagBytes = 1024;

    explicit WorkspaceStore(const WorkspaceStorePaths& paths);

    static void validateDocument(const WorkspaceDocument& document);

    // Answers with the note as it is stored: dated now, and created when the one it replaces was. Where it is told what
    // the note was before the user's changes, it keeps what others have changed since.
    LocalNote upsertNote(LocalNote note, const std::optional<LocalNote>& before = std::nullopt);

    // False where there is none.
    bool deleteNote(const QString& id);
    bool setNoteFavorite(const QString& id, bool favorite);

    void setPreferences(const WorkspacePreferences& preferences);
    // Those that the edit leaves alone stay as others may have written them since.
    void changePreferences(const std::function<void(WorkspacePreferences&)>& edit);
};
