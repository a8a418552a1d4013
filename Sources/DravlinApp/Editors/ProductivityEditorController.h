#pragma once

#include "Editors/RecordForm.h"
#include "Productivity/Quicklink.h"
#include "Productivity/Snippet.h"

// Each opens the form of that record, or of a new one.
namespace ProductivityEditorController {

void editQuicklink(QWidget* owner, const std::optional<Quicklink>& quicklink, const SaveRecord<Quicklink>& save);
void editSnippet(QWidget* owner, const std::optional<Snippet>& snippet, const SaveRecord<Snippet>& save);

}
