#include "Documents/WorkspaceStore.h"

#include "Documents/Records.h"

using enum WorkspaceStoreError;

using namespace Qt::StringLiterals;

namespace {

constexpr Records::Rule<LocalNote> rules[] = {
    {[](const LocalNote& note) { return !note.id.isEmpty(); }, u"It has no identifier."},
    {[](const LocalNote& note) { return Records::isFilled(note.title.trimmed(), WorkspaceStore::maximumTitleBytes); },
        u"Its title is empty or longer than 1 KiB."},
    {[](const LocalNote& note) { return fits(note.body, WorkspaceStore::maximumBodyBytes); },
        u"Its text is longer than 256 KiB."},
    {[](const LocalNote& note) {
         return Records::areFilled(note.tags, WorkspaceStore::maximumTags, WorkspaceStore::maximumTagBytes);
     },
        u"It has more than 64 tags, or a very long one."},
};

}

QString describe(const Error<WorkspaceStoreError>& error) { return Records::describe(error, u"notes"_s); }

WorkspaceStore::WorkspaceStore(const WorkspaceStorePaths& paths)
    : DocumentStore(paths.document, maximumDocumentBytes, validateDocument)
{
}

void WorkspaceStore::validateDocument(const WorkspaceDocument& document)
{
    if (document.formatVersion != WorkspaceDocument::currentFormatVersion)
        throw Error(unsupportedFormatVersion, {document.formatVersion});
    Records::checkRoom(document.notes.size(), maximumNotes, u"notes"_s, capacityExceeded);
    Records::validate(document.notes, rules, invalidNote);
}

LocalNote WorkspaceStore::upsertNote(LocalNote note, const std::optional<LocalNote>& before)
{
    change([&](WorkspaceDocument& document) {
        const LocalNote* const replaced = Records::find(document.notes, note.id);
        note = Records::edited(replaced, note, before);
        note.updatedAt = currentDate();
        if (replaced)
            note.createdAt = replaced->createdAt;
        Records::upsert(document.notes, note);
        return true;
    });
    return note;
}

bool WorkspaceStore::deleteNote(const QString& id)
{
    return change([&](WorkspaceDocument& document) { return Records::remove(document.notes, id); });
}

bool WorkspaceStore::setNoteFavorite(const QString& id, bool favorite)
{
    return change([&](WorkspaceDocument& document) { return Records::setFavorite(document.notes, id, favorite); });
}

void WorkspaceStore::setPreferences(const WorkspacePreferences& preferences)
{
    changePreferences([&](WorkspacePreferences& stored) { stored = preferences; });
}

void WorkspaceStore::changePreferences(const std::function<void(WorkspacePreferences&)>& edit)
{
    change([&](WorkspaceDocument& document) {
        edit(document.preferences);
        return true;
    });
}
