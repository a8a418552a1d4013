#pragma once

#include "Editors/FileDialog.h"

// Asks for folders that file search is to know.
class SearchFolderDialog : public FileDialog {
public:
    explicit SearchFolderDialog(QWidget* parent);
};
