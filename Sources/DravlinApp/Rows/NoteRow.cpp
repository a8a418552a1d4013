#include "Rows/RowKinds.h"

#include "Actions/Commands/NoteCommands.h"
#include "Actions/Deletion.h"
#include "Actions/Delivery.h"
#include "Documents/WorkspaceStore.h"
#include "Rows/Marks.h"
#include "Text/Characters.h"

using namespace Qt::StringLiterals;

namespace {

void copyNote(LauncherContext& launcher, const LocalNote& note)
{
    if (note.body.trimmed().isEmpty()) // which would empty the clipboard
        return launcher.errand().tell(u"This note has no text."_s);
    copyAndReturn(
        launcher, Delivery::of(ClipboardCopyBackText{note.body, {}}, u"Could not copy note text."_s), u"Note copied"_s);
}

void toggleFavoriteNote(UnifiedLauncherModel& model, const LocalNote& note)
{
    const auto write = [store = model.services().workspaceStore, note] {
        return store->setNoteFavorite(note.id, !note.favorite);
    };
    changeRecord(model, {write, Marks::favoriteStatus(!note.favorite), u"Favorite action failed."_s});
}

void confirmDeleteNote(LauncherContext& launcher, const LocalNote& note)
{
    const auto write = std::bind_front(&WorkspaceStore::deleteNote, launcher.services().workspaceStore, note.id);
    confirmRecordDeletion(launcher, u"Delete Note?"_s, note.title,
        RecordChange::deletion({u"note"_s, note.id}, write, u"Note deleted"_s, u"Note could not be deleted."_s));
}

}

LauncherMarks RowKinds::marks(const NoteMatch& match, const LauncherServices&)
{
    return {.isFavorite = match.note.favorite};
}

LauncherRow RowKinds::row(const NoteMatch& match, LauncherMarks marks, Date)
{
    const LocalNote& note = match.note;
    const QString subtitle = subtitleOf({Characters::first(onOneLine(note.body), 140), note.tags.join(", "_L1)});
    return {
        .symbol = u"note.text"_s,
        .title = note.title,
        .badges = Marks::badges(marks, u" note"_s),
        .subtitle = subtitle.isEmpty() ? u"Local note"_s : subtitle,
        .kind = u"Note"_s,
        .actionSymbol = u"square.and.pencil"_s,
        .hint = u"Opens this local note for editing"_s,
    };
}

LauncherMenu RowKinds::menu(const NoteMatch&, LauncherMarks marks)
{
    return {
        {{u"Edit Note"_s, LauncherAction::edit}, {u"Copy Note Body"_s, LauncherAction::copy}},
        {Marks::favoriteEntry(marks)},
        {{u"Delete"_s, LauncherAction::remove}},
    };
}

void RowKinds::perform(LauncherAction action, const NoteMatch& match, LauncherContext& launcher)
{
    switch (action) {
    case LauncherAction::primary:
    case LauncherAction::edit:
        return editNote(launcher, match.note);
    case LauncherAction::copy:
        return copyNote(launcher, match.note);
    case LauncherAction::toggleFavorite:
        return toggleFavoriteNote(launcher.model(), match.note);
    case LauncherAction::remove:
        return confirmDeleteNote(launcher, match.note);
    default:
        return;
    }
}
