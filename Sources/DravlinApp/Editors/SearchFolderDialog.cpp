#include "Editors/SearchFolderDialog.h"

#include <QAbstractItemView>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

void SearchFolderDialog::open(
    QWidget* owner, const QString& message, const std::function<void(const QStringList&)>& chosen)
{
    auto* const dialog = new SearchFolderDialog(owner, message);
    connect(dialog, &QDialog::accepted, dialog, [dialog, chosen] {
        QStringList folders = dialog->selectedFiles();
        if (folders.size() > 1) // Qt adds the one that is open to one in it whose whole path was typed
            folders.removeAll(dialog->directory().absolutePath());
        chosen(folders);
    });
    dialog->present();
}

SearchFolderDialog::SearchFolderDialog(QWidget* owner, const QString& message)
    : FileDialog(owner, u"Add Search Location"_s, u"Add"_s)
{
    offerFolders(message);
    for (auto* const list : findChildren<QAbstractItemView*>(QRegularExpression(u"^(list|tree)View$"_s)))
        list->setSelectionMode(QAbstractItemView::ExtendedSelection);
}
