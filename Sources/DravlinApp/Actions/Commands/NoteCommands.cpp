#include "Actions/Commands/NoteCommands.h"

#include "Actions/CommandTables.h"
#include "Documents/WorkspaceStore.h"
#include "Editors/NoteEditorController.h"
#include "Launcher/RecordChange.h"
#include "Launcher/Unavailable.h"
#include "Launcher/UnifiedLauncherResult.h"

using namespace Qt::StringLiterals;

namespace {

void saveNote(UnifiedLauncherModel& model, const LocalNote& note, const LocalNote& before, const SaveAnswer& answer)
{
    const auto write = std::bind_front(&WorkspaceStore::upsertNote, model.services().workspaceStore, note, before);
    RecordChange change = RecordChange::of(write, u"Note saved"_s, u"Note could not be saved."_s);
    change.place = {u"note: "_s, UnifiedLauncherResult{NoteMatch{note}}.id()};
    changeRecord(model, change, answer);
}

}

void editNote(LauncherContext& launcher, const std::optional<LocalNote>& note)
{
    if (!launcher.services().workspaceStore)
        return launcher.errand().tell(Unavailable::notes);
    NoteEditorController::edit(&launcher.window(), note, std::bind_front(saveNote, std::ref(launcher.model())));
}

CommandTable noteCommands()
{
    return {
        {"notes.add"_L1, [](auto& launcher, auto&) { editNote(launcher, std::nullopt); }, "New Note",
            "Create a local searchable note", "note.text.badge.plus", "note, notes, memo, text", "new note, add note",
            {"open", "Create"}},
    };
}
