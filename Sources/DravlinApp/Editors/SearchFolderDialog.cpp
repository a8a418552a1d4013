#include "Editors/SearchFolderDialog.h"

#include <QAbstractItemView>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

SearchFolderDialog::SearchFolderDialog(QWidget* parent) : FileDialog(parent, u"Add Search Location"_s, u"Add"_s)
{
    offerFolders(u"Choose a folder or volume Dravlin may index for fast deep file search."_s);
    for (auto* const list : findChildren<QAbstractItemView*>(QRegularExpression(u"^(list|tree)View$"_s)))
        list->setSelectionMode(QAbstractItemView::ExtendedSelection);
}
