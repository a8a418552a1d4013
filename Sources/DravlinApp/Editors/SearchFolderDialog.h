#pragma once

#include "Look/FileDialog.h"

// Asks for folders that file search is to know.
class SearchFolderDialog : public FileDialog {
public:
    // The answer comes only when folders were chosen.
    static void open(
        QWidget* owner, const QString& message, const std::function<void(const QStringList& folders)>& chosen);

private:
    SearchFolderDialog(QWidget* owner, const QString& message);
};
