#pragma once

#include "Editors/RecordForm.h"
#include "Workspace/LocalNote.h"

namespace NoteEditorController {

// Opens the form of that note, or of a new one.
void edit(QWidget* owner, const std::optional<LocalNote>& note, const SaveRecord<LocalNote>& save);

}
