#pragma once

#include <QFileDialog>

// Asks for folders that file search is to know. Deletes itself when it closes.
class SearchFolderDialog : public QFileDialog {
public:
    explicit SearchFolderDialog(QWidget* parent);
};
